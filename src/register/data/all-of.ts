type Reads = Record<string, Promise<unknown>>;

/** What a record of reads brought, under the same names. */
export async function allOf<Record_ extends Reads>(
  reads: Record_,
): Promise<{ [Name in keyof Record_]: Awaited<Record_[Name]> }> {
  const names = Object.keys(reads);
  const values = await Promise.all(Object.values(reads));
  return Object.fromEntries(names.map((name, index) => [name, values[index]])) as never;
}

/** Whoever waits for one of them hears of its failure; the others may fail in silence. */
export function startedTogether<Record_ extends Reads>(reads: Record_): Record_ {
  for (const started of Object.values(reads)) started.catch(() => undefined);
  return reads;
}
