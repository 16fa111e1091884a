import { whenUsed } from '../when-used';
import { type Translated, textsIn } from './text-table';

/**
 * Texts that screens put together from fixed words, numbers and names, such as "{n} orders", with their translations
 * in the same notation; `i18n/texts/README.md` explains it.
 */
const PARTS: Readonly<Record<string, string>> = {
  n: String.raw`\d+`,
  num: String.raw`\d[\d.,]*`,
  dec: String.raw`\d+(?:\.\d+)?`,
  pct: String.raw`[\d.,]+`,
  amount: String.raw`Rp[\d.,]+`,
  version: String.raw`\d\S*`,
  ref: String.raw`(?:SO|OFF)-[\w-]+`,
  note: String.raw` \[.*\]`,
  known: '.+',
  x: '.+',
};

interface Pattern {
  /** The longest piece that is always there: a quick look before the slow one. */
  fixed: string;
  whole: () => RegExp;
  translation: string;
}

interface Translator {
  /** One part of the text by itself. */
  translate(part: string): string;
  /** Whether the lists have the part; "{known}" matches nothing else. */
  knows?(part: string): boolean;
}

export type PatternTranslator = (text: string, translator: Translator) => string | undefined;

/** Translates by the first pattern of the list that fits the whole text. */
export function patternTranslator(list: string, language: Translated): PatternTranslator {
  const patterns = whenUsed(() =>
    textsIn(list, language).map(
      ([english, translation]): Pattern => ({
        fixed: fixedPiece(english),
        whole: whenUsed(() => wholeText(english)),
        translation,
      }),
    ),
  );
  return (text, translator) => {
    for (const { fixed, whole, translation } of patterns()) {
      const parts = text.includes(fixed) ? whole().exec(text)?.groups : undefined;
      if (parts && (!parts['known'] || translator.knows?.(parts['known'])))
        return compose(translation, parts, translator);
    }
    return undefined;
  };
}

function fixedPiece(english: string): string {
  const pieces = english.split(/\[[^\]]*\]|\{[^}]*\}/);
  return pieces.reduce((longest, piece) => (piece.length > longest.length ? piece : longest));
}

/** "device[s]" stands for both words, "[ ]" for any blanks, "{state:free|taken}" for one of the words. */
function wholeText(english: string): RegExp {
  const source = english.replace(
    /(\[ \])|([[\]])|\{(\w+?)(\d*)(?::([^}]+))?\}|[.*+?^$()|\\/]/g,
    (sign, blanks, bracket, name, number, words) => {
      if (blanks) return String.raw`\s*`;
      if (bracket) return bracket === '[' ? '(?:' : ')?';
      if (name) return `(?<${name}${number}>${words ?? PARTS[name]})`;
      return `\\${sign}`;
    },
  );
  return new RegExp(`^${source}$`);
}

/** "t({x})" is the part translated, "t({list}、)" each part of a list; "[, {y}]" goes when its part is absent. */
function compose(translation: string, parts: Record<string, string | undefined>, { translate }: Translator): string {
  return translation.replace(
    /\[([^\]]*\{(\w+)\}[^\]]*)\]|\bt\(\{(\w+)\}([^)]*)\)|\{(\w+)\}/g,
    (_all, optional, condition, translated, separator, plain) => {
      if (optional) return parts[condition] ? compose(optional, parts, { translate }) : '';
      if (plain) return parts[plain] ?? '';
      const part = parts[translated] ?? '';
      return separator ? part.split(', ').map(translate).join(separator) : translate(part);
    },
  );
}
