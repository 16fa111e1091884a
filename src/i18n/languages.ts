export type Language = 'en' | 'id' | 'zh-CN' | 'ko' | 'ja';

const LANGUAGE_OF = new Map<unknown, Language>([
  ['id', 'id'],
  ['id-ID', 'id'],
  ['zh-CN', 'zh-CN'],
  ['ko', 'ko'],
  ['ko-KR', 'ko'],
  ['ja', 'ja'],
  ['ja-JP', 'ja'],
]);

/** For numbers and dates. */
export const LOCALES: Readonly<Record<Language, string>> = {
  en: 'en-ID',
  id: 'id-ID',
  'zh-CN': 'zh-CN',
  ko: 'ko-KR',
  ja: 'ja-JP',
};

/** Languages that the register doesn't offer. */
export const NOT_ON_REGISTER: readonly string[] = ['ko', 'ja'];

/** The language that a code stands for on this page, English for any code that isn't known. */
export function normalizeLanguage(code: unknown): Language {
  const language = LANGUAGE_OF.get(code) ?? 'en';
  return NOT_ON_REGISTER.includes(language) && isPosSurface() ? 'en' : language;
}

/** Whether the page shows the register now: always in the Android app, in a browser while its router says so. */
export function isPosSurface(): boolean {
  return (
    '__POSNativeBridge' in globalThis ||
    document.documentElement.getAttribute('data-pos-bridge-host') === 'android' ||
    !!document.body?.classList.contains('register-mode') ||
    /^#pos(?:\/|$)/.test(location.hash)
  );
}
