const A_YEAR = 31_536_000;

/** The service writes its public pages in this language from now on. */
export function tellSiteLanguage(language: string): void {
  const secure = location.protocol === 'https:' ? '; Secure' : '';
  // biome-ignore lint/suspicious/noDocumentCookie: old web views have no other way.
  document.cookie = `kuvo-home-language=${encodeURIComponent(language)}; Path=/; Max-Age=${A_YEAR}; SameSite=Lax${secure}`;
}
