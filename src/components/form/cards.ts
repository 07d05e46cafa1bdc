/**
 * The cards of a long form as data: texts, conditions and rows in the order in which they show. What a table can't
 * say is drawn by components of the form's own, found by the keys of cards, groups and rows. `FormCards` draws both.
 */
import type { Component } from 'vue';
import { hasPermission } from '@/utils/permissions';
import { isRowShown, type FormRow, type Of } from './rows';

export interface FormCard<Form> {
  readonly key: string;
  readonly title: Of<Form, string>;
  readonly note?: Of<Form, string>;
  readonly permission?: string;
  /** A row of kind "value" that can be changed is opened by the slot that bears its key. */
  readonly rows: readonly FormRow<Form>[];
  /** Further rows, under headings of their own. */
  readonly groups?: readonly FormGroup<Form>[];
}

export interface FormGroup<Form> {
  /** Empty: no heading. */
  readonly title: string;
  readonly note?: string;
  readonly rows: readonly FormRow<Form>[];
}

type Parts = Readonly<Record<string, Component | undefined>>;

export interface FormParts {
  /** In place of the whole card. */
  readonly cards?: Parts;
  /** In the card's head. */
  readonly asides?: Parts;
  /** Under the card's rows. */
  readonly feet?: Parts;
  readonly rows?: Parts;
}

/** With those of its groups. */
export const cardRows = <Form>({ rows, groups = [] }: FormCard<Form>): FormRow<Form>[] => [...rows, ...groups.flatMap((group) => group.rows)];

/** A card without rows is a component of its own, which knows whether there is something to show. */
export const shownCards = <Form>(cards: readonly FormCard<Form>[], form: Form): FormCard<Form>[] =>
  cards.filter((card) => {
    const all = cardRows(card);
    return hasPermission(card.permission) && (all.length === 0 || all.some((row) => isRowShown(row, form)));
  });
