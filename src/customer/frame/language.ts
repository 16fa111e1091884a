/** An English text in the page's language. */
export function tr(text: string): string {
  return globalThis.VezERIR18a?.t(text) ?? text;
}

export function pageLanguage(): string {
  return globalThis.VezERIR18a?.lang ?? 'en';
}

export function pageLocale(): string {
  return globalThis.VezERIR18a?.locale ?? 'en-ID';
}

let figures: { locale: string; format: (value: number) => string } | undefined;

/** A quantity with as many decimals as it needs. */
export function amount(value: number): string {
  // Most are small whole numbers, and the platform's formatter is slow to make.
  if (Number.isInteger(value) && Math.abs(value) < 1000) return String(value);
  const locale = pageLocale();
  if (figures?.locale !== locale)
    figures = { locale, format: new Intl.NumberFormat(locale, { maximumFractionDigits: 6 }).format };
  return figures.format(value);
}

let names: { locale: string; compare: (one: string, other: string) => number } | undefined;

/** The order of names in the page's language. */
export function compareNames(one: string, other: string): number {
  const locale = pageLocale();
  if (names?.locale !== locale) names = { locale, compare: new Intl.Collator(locale).compare };
  return names.compare(one, other);
}
