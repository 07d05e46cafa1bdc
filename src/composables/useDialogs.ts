import { markRaw, shallowReactive, type Component, type VNodeProps } from 'vue';
import { toast } from '@/platform/notices';

type AllProps<Dialog> = Dialog extends new () => { $props: infer Props } ? Props : never;
export type DialogProps<Dialog> = Omit<AllProps<Dialog>, `on${string}` | keyof VNodeProps>;
/** What a dialog tells with `done`. */
type OutcomeOf<Dialog> = AllProps<Dialog> extends { onDone?: (outcome: infer Outcome) => unknown } ? Outcome : true;

/** Of a form that gives back what it saved: some of the record's fields, or "lost" when nobody knows whether it was saved. */
export type SavedRecord<Row> = Partial<Row> | 'lost' | undefined;

interface OpenDialog {
  readonly id: number;
  readonly component: Component;
  readonly props: object;
  readonly end: (outcome?: unknown) => void;
}

/**
 * The open dialogs of a page, drawn by `DialogHost`. Each opening is a new component with its
 * own state, loaded when it is first needed. It gets what it works on as props and never the
 * state of its page: what it did is its outcome, and what follows from that its opener's matter.
 *
 *   if (await dialogs.open(() => import('./NoteDialog.vue'), { id })) void list.reload();
 */
export function useDialogs() {
  const opened = shallowReactive<OpenDialog[]>([]);
  let lastId = 0;
  return {
    opened,
    /**
     * For the page below: a tap arrives there only beside a dialog that was left while it saves. Until its outcome is
     * known its record would open as it was before, and be saved so.
     */
    isSaving(): boolean {
      if (opened.length > 0) toast('正在保存，请稍候');
      return opened.length > 0;
    },
    /** Resolves when the dialog has gone: with its outcome, or with nothing when it was left. */
    async open<Dialog extends Component>(
      load: () => Promise<{ default: Dialog }>,
      props: DialogProps<Dialog>,
    ): Promise<OutcomeOf<Dialog> | undefined> {
      const id = ++lastId;
      const loaded = await load().catch(() => toast('加载失败，请检查网络后重试'));
      // Two quick taps open one dialog.
      if (!loaded || id !== lastId) return undefined;
      return new Promise((resolve) => {
        opened.push({
          id,
          component: markRaw(loaded.default),
          props,
          end(outcome) {
            const index = opened.findIndex((dialog) => dialog.id === id);
            if (index >= 0) opened.splice(index, 1);
            resolve(outcome as OutcomeOf<Dialog>);
          },
        });
      });
    },
  };
}

export type Dialogs = ReturnType<typeof useDialogs>;
