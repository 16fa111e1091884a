/**
 * Markup as a type of its own: text that lands in a page is escaped unless it is already markup,
 * and mixing the two up does not compile.
 */
declare const safe: unique symbol;

export type Markup = string & { readonly [safe]: true };
type Text = (string & { readonly [safe]?: never }) | number | null | undefined | false;
type RawMarkup = { readonly markup: string; readonly [safe]: true };

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', "'": '&#39;', '"': '&quot;' };

/** Any value as text that is safe inside markup and quoted attributes. */
export function esc(value: unknown): string {
  return String(value ?? '').replace(/[&<>'"]/g, character => ESCAPES[character]!);
}

/** Lets markup, a list of it, or nothing into a template as it is. */
export function raw(
  markup: Markup | readonly (Markup | null | undefined | false | '')[] | null | undefined | false | '',
): RawMarkup {
  const text = typeof markup === 'object' ? (markup as readonly unknown[] | null)?.filter(Boolean).join('') : markup;
  return { markup: text || '' } as RawMarkup;
}

/** Builds markup. Texts and numbers are escaped; markup goes in through `raw`. */
export function html(parts: TemplateStringsArray, ...values: (Text | RawMarkup)[]): Markup {
  let out = parts[0]!;
  values.forEach((value, index) => {
    if (value && typeof value === 'object') out += value.markup;
    else if (value !== false) out += esc(value);
    out += parts[index + 1]!;
  });
  return out as Markup;
}

/** Writes markup into its host: the only place that does. */
export function draw(host: Element, markup: Markup): void {
  host.innerHTML = markup;
}

/** Markup as nodes, for a place between others. */
export function nodesOf(markup: Markup): DocumentFragment {
  const template = document.createElement('template');
  draw(template, markup);
  return template.content;
}
