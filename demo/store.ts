/**
 * One data set per browser profile. An area declares its part of it once,
 *
 *   export const projects = seeded((): Project[] => [{ id: newId(), … }]);
 *
 * and reads it anywhere with `projects(c.var.data)`. The seed runs at the first use,
 * once for each data set, and must make new records every time.
 */
export interface DataSet {
  readonly id: string;
}

/** Test runs open many profiles; the ones least recently used make room. */
const mostDataSets = 40;
const dataSets = new Map<string, DataSet>();

export function dataSetOf(id: string): DataSet {
  const data = dataSets.get(id) ?? { id };
  dataSets.delete(id);
  dataSets.set(id, data);
  const [oldest] = dataSets.keys();
  if (dataSets.size > mostDataSets && oldest !== undefined) dataSets.delete(oldest);
  return data;
}

export const forgetDataSet = (id: string): boolean => dataSets.delete(id);

export function seeded<Part>(seed: (data: DataSet) => Part): (data: DataSet) => Part {
  const parts = new WeakMap<DataSet, { part: Part }>();
  return (data) => {
    let entry = parts.get(data);
    if (!entry) parts.set(data, (entry = { part: seed(data) }));
    return entry.part;
  };
}

/** Those below are the few that seeds name themselves. */
let lastId = 1_760_000_000_000_200_001n;

/** Ids are texts: they are too long for a number. An even one may fit by chance, and would travel as a number now and then. */
export function newId(): string {
  return String((lastId += 2n));
}

/** A moment as the server writes it, in days from today: `moment(-3, '14:20:05')`, `moment()` is now. */
export function moment(days = 0, time?: string): string {
  const date = new Date(Date.now() + days * 86_400_000);
  const two = (value: number) => String(value).padStart(2, '0');
  const day = `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
  return `${day} ${time ?? [date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')}`;
}
