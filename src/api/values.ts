/** How the server writes the values of its records. */

/** Ids are compared as texts and travel as they came. */
export type Id = string | number;

/** For calls that want ids as numbers: a long id stays a text, or it would lose its last digits. */
export const numberIfExact = (id: Id): Id => (String(Number(id)) === String(id) ? Number(id) : id);

/** For fields that hold an id, or nothing. */
export const idOrNull = (id: Id | null | undefined): Id | null => (id && String(id) !== '0' ? numberIfExact(id) : null);

/** 1/0, "Y"/"N" or true/false, depending on the field. */
export type Flag = string | number | boolean | null;
export type Figure = string | number | null;
