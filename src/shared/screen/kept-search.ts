type Field = HTMLInputElement | HTMLSelectElement;

/** The fields of the list that was drawn last, and where. */
let last: { place: string; fields: readonly Field[] } | undefined;

/**
 * Whoever saves a record that they searched for goes on in what they found: a list that is drawn anew in its place begins
 * with what its search and its filters said. `list` tells it from others of the page.
 */
export function keepSearch(list: string, fields: readonly Field[]): void {
  const place = `${location.hash} ${list}`;
  if (last?.place === place) {
    for (const [index, field] of fields.entries()) {
      const { value = '' } = last.fields[index] ?? {};
      const isOffered = !('options' in field) || [...field.options].some(option => option.value === value);
      if (isOffered) field.value = value;
    }
  }
  if (!last) addEventListener('hashchange', forgetSearch, { once: true });
  last = { place, fields };
}

/** Another page, or another outlet, begins with all of its records. */
export function forgetSearch(): void {
  last = undefined;
}
