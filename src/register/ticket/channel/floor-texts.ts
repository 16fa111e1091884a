/*
 * Puts a length of time in hours into words, in the chosen language.
 */
import { languageText, tr } from '../../../shell/texts/language';

/** How long a guest's ordering code works. */
export function guestQrLifetime(hours: number): string {
  // Zero and whatever isn't a number count as no limit.
  if (!Number(hours)) return tr('Never expires');
  return languageText({
    en: `${hours} hour${Number(hours) === 1 ? '' : 's'}`,
    id: `${hours} jam`,
    'zh-CN': `${hours} 小时`,
    ko: `${hours}시간`,
    ja: `${hours}時間`,
  });
}
