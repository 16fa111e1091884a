import type { Translated } from '../shared/texts/text-table';
import { SWITCHER, syncSwitchers } from './language-switchers';
import { LOCALES, normalizeLanguage } from './languages';
import { observePage, translateNode } from './page-translation';
import { noteSaidText } from './said-texts';
import type { Dictionary } from './table-texts';
import { changeLanguage, language, sourceOf, startInStoredLanguage, storeLanguage, t } from './translation';

/** Shows the page in the current language: the body, or what stands below `root`. */
function apply(root: Element | null = document.body): void {
  if (!root) return;
  reconcileSurfaceLanguage();
  document.documentElement.lang = language();
  for (const code of ['zh', 'id', 'ko', 'ja'])
    document.body?.classList.toggle(`language-${code}`, language().startsWith(code));
  translateNode(root);
  syncSwitchers(root);
}

/** The register doesn't show every language; English takes the place of those that it lacks. */
function reconcileSurfaceLanguage(): boolean {
  const fitting = normalizeLanguage(language());
  if (!changeLanguage(fitting)) return false;
  storeLanguage(fitting);
  return true;
}

/** For the router, after it has entered or left the register: true when the language had to change. */
function syncSurface(): boolean {
  const changed = reconcileSurfaceLanguage();
  if (changed) apply();
  syncSwitchers();
  return changed;
}

function setLanguage(chosen: unknown): void {
  const next = normalizeLanguage(chosen);
  const previousLanguage = language();
  storeLanguage(next);
  if (!changeLanguage(next)) {
    syncSwitchers();
    return;
  }
  apply();
  dispatchEvent(new CustomEvent('zavpos-language-change', { detail: { language: next, previousLanguage } }));
}

export const translation = {
  get lang(): string {
    return language();
  },
  get locale(): string {
    return LOCALES[language()];
  },
  t,
  sourceOf,
  noteSaidText,
  apply,
  syncSurface,
  syncSwitchers,
  setLanguage,
};

/** Translates the page from the end of its parsing on. */
export function startTranslation(read: (language: Translated) => Dictionary): void {
  startInStoredLanguage(read);
  document.addEventListener('change', event => {
    const switcher = event.target as HTMLSelectElement;
    if (switcher.matches?.(SWITCHER)) setLanguage(switcher.value);
  });
  document.addEventListener('DOMContentLoaded', () => {
    apply();
    observePage();
  });
}
