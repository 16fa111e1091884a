import texts from '../../../i18n/texts/coupons.tsv';
import { pageText } from '../../../shared/screen/company-request';
import type { Translate } from '../../../shared/screen/services';
import { ownText } from '../../../shared/texts/own-words';
import { type Translated, textsIn } from '../../../shared/texts/text-table';
import { whenUsed } from '../../../shared/when-used';

export type Words = (text: string) => string;

const labels: Readonly<Partial<Record<string, () => ReadonlyMap<string, string>>>> = {
  id: whenUsed(() => labelsIn('id')),
  'zh-CN': whenUsed(() => labelsIn('zh-CN')),
};

function labelsIn(language: Translated): ReadonlyMap<string, string> {
  return new Map(textsIn(texts, language));
}

/** The words of coupons and vouchers in a language; English where there are none. */
export function copy(language: string): Words {
  const known = labels[language]?.();
  return text => ownText(known?.get(text) ?? text, code => labels[code]?.().get(text) ?? text, language);
}

/** An open form goes on in the language that somebody has changed to. */
export function languageOf(form: HTMLFormElement): string {
  return globalThis.VezERIR18a?.lang ?? form.dataset['language']!;
}

/** The same for the parts that all screens share: what they say besides is in the page's words. */
export function partWords(language: string): Translate {
  const words = copy(language);
  return text => {
    const own = words(String(text));
    return own === text ? pageText(text) : own;
  };
}
