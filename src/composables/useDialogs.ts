import { markRaw, shallowReactive, type Component, type VNodeProps } from 'vue';
import { toast } from '@/platform/notices';

type PropsOf<Dialog> = Dialog extends new () => { $props: infer Props }
  ? Omit<Props, `on${string}` | keyof VNodeProps>
  : never;

interface OpenDialog {
  readonly id: number;
  readonly component: Component;
  readonly props: object;
}

/**
 * The open dialogs of a page, drawn by `DialogHost`. Each opening is a new component with its
 * own state, loaded when it is first needed; it gets what it works on as props.
 */
export function useDialogs() {
  const opened = shallowReactive<OpenDialog[]>([]);
  let lastId = 0;
  return {
    opened,
    async open<Dialog extends Component>(load: () => Promise<{ default: Dialog }>, props: PropsOf<Dialog>): Promise<void> {
      const id = ++lastId;
      const loaded = await load().catch(() => toast('加载失败，请检查网络'));
      // Two quick taps open one dialog.
      if (loaded && id === lastId) opened.push({ id, component: markRaw(loaded.default), props });
    },
    close(dialog: OpenDialog): void {
      const index = opened.indexOf(dialog);
      if (index >= 0) opened.splice(index, 1);
    },
  };
}

export type Dialogs = ReturnType<typeof useDialogs>;
