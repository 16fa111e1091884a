const LIMIT = 32;
const formatters = new Map<string, Intl.DateTimeFormat>();

/** Locale formatters are slow to make, so the last few are kept. */
export function cachedDateTimeFormatter(options: Intl.DateTimeFormatOptions, locale: string): Intl.DateTimeFormat {
  const key = `${locale}:${JSON.stringify(options)}`;
  const known = formatters.get(key);
  if (known) return known;
  const made = new Intl.DateTimeFormat(locale, options);
  if (formatters.size >= LIMIT) formatters.delete(formatters.keys().next().value!);
  formatters.set(key, made);
  return made;
}
