import type { HomeKey, HomeLanguage } from '../../site/home-copy';

/** Labels a button of the home page, which says it anew in another language. */
export function labelButton(button: Element, key: HomeKey): void {
  button.setAttribute('data-i18n-aria-label', key);
  const language = document.querySelector<HTMLSelectElement>('#language-select')?.value || 'en';
  const text = globalThis.NalvoHomeCopy?.translations[language as HomeLanguage]?.[key];
  if (text) button.setAttribute('aria-label', text);
}
