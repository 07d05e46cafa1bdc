/** How the server writes the values of its records. */

/** Ids are compared as texts and travel as they came. */
export type Id = string | number;
/** 1/0, "Y"/"N" or true/false, depending on the field. */
export type Flag = string | number | boolean | null;
export type Figure = string | number | null;
