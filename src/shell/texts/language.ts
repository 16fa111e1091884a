import { nameText } from '../../shared/texts/given-names';
import { ownText } from '../../shared/texts/own-words';

/** Texts by language code: "en", "id", "zh-CN", "ko", "ja". */
export type Texts = Readonly<Partial<Record<string, string>>>;

export function language(): string {
  return globalThis.VezERIR18a?.lang ?? 'en';
}

export function locale(): string {
  return globalThis.VezERIR18a?.locale ?? 'en-ID';
}

/** An English text in the current language. */
export function tr(text: unknown): string {
  return globalThis.VezERIR18a?.t(text) ?? String(text ?? '');
}

/**
 * The same for a text about something that a merchant has named: the name takes the place of "{x}", as it is. A name that is
 * the program's own changes with the language, so it comes as a function.
 */
export function trAbout(name: string | (() => string), text: string): string {
  const about = () => tr(text).replace('{x}', typeof name === 'string' ? () => name : name);
  return ownText(about(), about);
}

/** The name of a payment method or sales type, where the page leaves names alone. */
export function trName(name: string): string {
  return nameText(name, tr);
}

/** For texts that carry their own translations. */
export function languageText(texts: Texts): string {
  const text = texts[language()];
  return text ? ownText(text, code => texts[code]) : texts['en'] || '';
}
