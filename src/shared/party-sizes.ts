interface Seats {
  min_people: number;
  max_people: number;
}

/** How many guests can sit together at these kinds of tables: for 1–2, 3–4 and 6–8, from 1 to 4 and from 6 to 8. */
export function partySizes(kinds: readonly Seats[]): [least: number, most: number][] {
  const sizes: [number, number][] = [];
  for (const { min_people, max_people } of [...kinds].sort((a, b) => a.min_people - b.min_people)) {
    const last = sizes.at(-1);
    if (last && min_people <= last[1] + 1) last[1] = Math.max(last[1], max_people);
    else if (min_people <= max_people) sizes.push([min_people, max_people]);
  }
  return sizes;
}

/** "1–4, 6". */
export function sizesText(sizes: readonly [least: number, most: number][]): string {
  return sizes.map(([least, most]) => (least === most ? String(least) : `${least}–${most}`)).join(', ');
}
