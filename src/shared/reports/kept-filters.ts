type Period = Partial<Record<'year' | 'month' | 'from' | 'to', string>>;

/** Gives what a person last asked of a report, by its key; `others` are the choices beside the time at first. */
export type KeptFilters<Filter extends Period> = (
  key: string,
  now: Pick<Filter, Extract<keyof Filter, keyof Period>>,
  others: Omit<Filter, keyof Period>,
) => Filter;

/** Filters for the life of the page. */
export function keptFilters<Filter extends Period & { page: number }>(): KeptFilters<Filter> {
  const kept = new Map<string, { filter: Filter; opened: Period }>();
  return (key, now, others) => {
    const { filter, opened } = kept.get(key) ?? { filter: { ...now, ...others } as Filter, opened: now };
    followTime(filter, opened, now);
    kept.set(key, { filter, opened: now });
    return filter;
  };
}

/** Who has chosen no other time looks at the running one, also on the morning after. */
export function followTime(filter: Period & { page: number }, opened: Period, now: Period): void {
  const names = Object.keys(now) as (keyof Period)[];
  if (names.every(name => now[name] === opened[name]) || names.some(name => filter[name] !== opened[name])) return;
  Object.assign(filter, now, { page: 1 });
}
