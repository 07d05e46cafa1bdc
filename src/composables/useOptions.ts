import { ref, shallowRef, type Ref } from 'vue';
import type { SelectOption } from '@/utils/dict';
import { inBackground } from '@/utils/request';

/** Options that arrive later: a select shows how their loading stands and offers a retry. */
export interface OptionSource<Option extends SelectOption = SelectOption> {
  readonly options: Readonly<Ref<readonly Option[]>>;
  readonly state: Readonly<Ref<'waiting' | 'loading' | 'failed' | 'done'>>;
  /** Call it whenever they are needed: it asks once, and again after a failure. */
  readonly load: () => Promise<void>;
  /** They may have changed: the next time that they are needed they are asked for anew. Until that answer the old ones serve. */
  readonly doubt: () => void;
}

/** The sources among the values of a record. */
export const sourcesIn = (record: object): OptionSource[] =>
  Object.values(record).filter((value): value is OptionSource => typeof value === 'object' && value !== null && 'load' in value && 'state' in value);

export function useOptions<Option extends SelectOption>(
  fetch: () => Promise<readonly Option[]>,
  /** Also asks again while there are none: the user may go and make some. */
  { untilFilled = false } = {},
): OptionSource<Option> {
  const options = shallowRef<readonly Option[]>([]);
  const state = ref<'waiting' | 'loading' | 'failed' | 'done'>('waiting');
  let running: Promise<void> | undefined;
  let doubted = false;

  const isThere = (): boolean => state.value === 'done' && !(untilFilled && options.value.length === 0);

  async function ask(): Promise<void> {
    doubted = false;
    if (!isThere()) state.value = 'loading';
    try {
      options.value = await inBackground(fetch);
      state.value = 'done';
    } catch {
      doubted = true;
      if (!isThere()) state.value = 'failed';
    }
    running = undefined;
  }

  return {
    options,
    state,
    load: () => (isThere() && !doubted ? Promise.resolve() : (running ??= ask())),
    doubt: () => void (doubted = true),
  };
}
