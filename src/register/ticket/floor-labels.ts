import type { Table } from '../../shared/records';
import { languageText, tr } from '../../shell/language';

/** How a table is drawn. Big tables of no known shape are round. */
export function cashierTableShape({ table_type, capacity, max_guests }: Table): 'round' | 'square' {
  const round = table_type ? table_type === 'round' : Number(capacity || max_guests || 0) >= 6;
  return round ? 'round' : 'square';
}

/** How long a guest's ordering code works. */
export function guestQrLifetime(hours: number): string {
  if (!Number(hours)) return tr('Never expires');
  return languageText({
    en: `${hours} hour${Number(hours) === 1 ? '' : 's'}`,
    id: `${hours} jam`,
    'zh-CN': `${hours} 小时`,
    ko: `${hours}시간`,
    ja: `${hours}時間`,
  });
}
