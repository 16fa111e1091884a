import { whenUsed } from '../when-used';
import { ownText, pageLanguage } from './own-words';
import { TRANSLATED, textsIn } from './text-table';

/** The texts of a screen that has words of its own, from its list; the page's language knows what that hasn't. */
export function ownWording(
  list: string,
): (text: string, translate: (text: string) => string, language?: string | undefined) => string {
  const texts = new Map<string, () => ReadonlyMap<string, string>>(
    TRANSLATED.map(language => [language, whenUsed(() => new Map(textsIn(list, language)))]),
  );
  return (text, translate, language = pageLanguage()) => {
    const inLanguage = (code: string) =>
      code === 'en' ? (texts.get('id')!().has(text) ? text : undefined) : texts.get(code)?.().get(text);
    const own = inLanguage(language);
    return own === undefined ? translate(text) : ownText(own, inLanguage, language);
  };
}
