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

/** A quantity with as many decimals as it needs. */
export function amount(value: number): string {
  return value.toLocaleString(pageLocale(), { maximumFractionDigits: 6 });
}
