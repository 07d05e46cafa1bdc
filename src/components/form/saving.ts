/**
 * What is edited by more than a letter rests while its form is saved: a picture that is added or removed during the
 * uploads would be another than what is stored. Dialogs and long forms tell it to all that stands in them.
 */
import { inject, provide, type InjectionKey } from 'vue';

const key: InjectionKey<() => boolean> = Symbol('saving');

export const provideSaving = (isSaving: () => boolean): void => provide(key, isSaving);
export const useSavingAround = (): (() => boolean) => inject(key, () => () => false, true);
