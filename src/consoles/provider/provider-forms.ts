/** What a form sends, by name; a box that isn't ticked is left out. */
export function formFields(form: HTMLFormElement): Record<string, string | undefined> {
  return Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));
}
