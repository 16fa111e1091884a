const places = new WeakMap<readonly object[], Map<number, number>>();

/** A row by its id. Long lists are walked once, not for every line of a ticket; rows may be replaced in place. */
export function rowById<Row extends { id: number | null }>(
  rows: readonly Row[] | null | undefined,
  id: number | string | null | undefined,
): Row | undefined {
  const wanted = Number(id || Number.NaN);
  if (!rows || Number.isNaN(wanted)) return undefined;
  const place = places.get(rows)?.get(wanted);
  if (place !== undefined && Number(rows[place]?.id) === wanted) return rows[place];
  const found = rows.findIndex(row => Number(row.id) === wanted);
  if (found < 0) return undefined;
  places.set(rows, new Map(rows.map((row, index): [number, number] => [Number(row.id), index]).reverse()));
  return rows[found];
}

/** Whether two ids are the same one: forms and addresses hold them as texts. */
export function sameId(one: unknown, other: unknown): boolean {
  return Number(one) === Number(other);
}

/** What belongs to items, by their ids. */
export function rowsByItem<Row extends { item_id: number }>(rows: readonly Row[]): Map<number, Row[]> {
  const groups = new Map<number, Row[]>();
  for (const row of rows) {
    const group = groups.get(Number(row.item_id));
    if (group) group.push(row);
    else groups.set(Number(row.item_id), [row]);
  }
  return groups;
}
