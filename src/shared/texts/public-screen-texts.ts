import texts from '../../i18n/texts/public-screens.tsv';
import { ownWording } from './own-wording';

const LOCALES: Readonly<Record<string, string>> = { id: 'id-ID', 'zh-CN': 'zh-CN' };
const wording = ownWording(texts);

/** Screens that customers look at have nobody who chooses a language: the register's counts, or else the browser's. */
function screenLanguage(): string {
  let chosen: string | null = null;
  try {
    chosen = localStorage.getItem('zavpos_language');
  } catch {}
  const language = chosen ?? navigator.language;
  return language.startsWith('zh') ? 'zh-CN' : language.slice(0, 2);
}

/** Browsers offer to translate a page whose language isn't theirs. */
export function nameScreenLanguage(): void {
  const language = screenLanguage();
  document.documentElement.lang = LOCALES[language] ? language : 'en';
}

/** For the times and dates on such a screen. */
export function screenLocale(): string {
  return LOCALES[screenLanguage()] ?? 'en-ID';
}

/** An English text in the language of such a screen; the value takes the place in braces. */
export function screenText(english: string, value: string | number = ''): string {
  return wording(english, text => text, screenLanguage()).replace(/{\w+}/, () => String(value));
}
