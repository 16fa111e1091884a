import { hasHan, normalizePinyin } from './chinese-text';
import { type NamedRow, nameRecord } from './name-record';
import type { PinyinConverter } from './pinyin-converter';

/** Makes the lower-case text that a row is searched by: its names, and the Chinese ones in pinyin and initials too. */
export function createSearchText(converter: PinyinConverter | undefined): (row: NamedRow) => string {
  const texts = new WeakMap<object, { signature: string; text: string }>();

  function spellings(name: string): string[] {
    if (!converter || !hasHan(name)) return [];
    const syllables = converter.syllables(name).map(normalizePinyin);
    return [syllables.join(''), syllables.join(' '), syllables.map(syllable => syllable[0] ?? '').join('')];
  }

  return row => {
    const { names, signature } = nameRecord(row);
    if (!names.length) return '';
    const known = texts.get(row);
    if (known?.signature === signature) return known.text;
    const text = [...names, ...names.flatMap(spellings)].join(' ').toLowerCase();
    texts.set(row, { signature, text });
    return text;
  };
}
