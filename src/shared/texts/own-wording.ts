import { whenUsed } from '../when-used';
import { TRANSLATED, textsIn } from './text-table';

/** The texts of a screen that has words of its own, from its list; the page's language knows what that hasn't. */
export function ownWording(
  list: string,
): (text: string, translate: (text: string) => string, language?: string | undefined) => string {
  const texts = new Map<string | undefined, () => ReadonlyMap<string, string>>(
    TRANSLATED.map(language => [language, whenUsed(() => new Map(textsIn(list, language)))]),
  );
  return (text, translate, language = globalThis.VezERIR18a?.lang) =>
    texts.get(language)?.().get(text) ?? translate(text);
}
