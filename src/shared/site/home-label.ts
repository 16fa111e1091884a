import type { HomeKey, HomeLanguage } from '../../site/home-texts';

/** A text of the home page's published tables. */
export function homeTextIn(language: string, key: HomeKey): string | undefined {
  const { translations, labels } = globalThis.NalvoHomeCopy ?? {};
  const known = translations && Object.hasOwn(translations, language) ? (language as HomeLanguage) : 'en';
  const texts: Partial<Record<HomeKey, string>> = { ...translations?.[known], ...labels?.[known] };
  return texts[key];
}

/** Labels a button of the home page, which says it anew in another language. */
export function labelButton(button: Element, key: HomeKey): void {
  button.setAttribute('data-i18n-aria-label', key);
  const language = document.querySelector<HTMLSelectElement>('#language-select')?.value || 'en';
  const text = homeTextIn(language, key);
  if (text) button.setAttribute('aria-label', text);
}
