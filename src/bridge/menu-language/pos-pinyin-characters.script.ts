/*
 * Hands over a function that builds and freezes the character table, not the table itself.
 */
import { publishWhenUsed } from '../../shared/when-used';
import { pinyinCharacters } from './pinyin-characters';

declare global {
  var NalvoPinyinCharacters: ReturnType<typeof pinyinCharacters> | undefined;
}

publishWhenUsed('NalvoPinyinCharacters', () => Object.freeze(pinyinCharacters()));
