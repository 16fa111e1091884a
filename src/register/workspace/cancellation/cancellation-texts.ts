/*
 * Gives the words shown while a cancellation runs, by language.
 */
import { languageText } from '../../../shell/texts/language';

export function cancellingText(): string {
  return languageText({ en: 'Cancelling…', id: 'Membatalkan…', 'zh-CN': '正在取消…' });
}
