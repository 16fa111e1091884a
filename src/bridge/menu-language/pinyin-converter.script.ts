/*
 * Publishes one converter as a global; pinyin-pro is required only at the first conversion.
 */
import { createPinyinConverter } from './pinyin-converter';

export const pinyinConverter = createPinyinConverter(() => require('pinyin-pro'));
globalThis.NalvoPinyinConverter = pinyinConverter;

declare global {
  var NalvoPinyinConverter: typeof pinyinConverter | undefined;
}
