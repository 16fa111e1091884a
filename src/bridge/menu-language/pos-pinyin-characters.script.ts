import { pinyinCharacters } from './pinyin-characters';

declare global {
  var NalvoPinyinCharacters: typeof pinyinCharacters | undefined;
}

globalThis.NalvoPinyinCharacters = Object.freeze(pinyinCharacters);
