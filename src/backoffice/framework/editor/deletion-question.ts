import { isFixed } from '../../../shared/catalog/combo-groups';
import { money } from '../../../shared/money/money';
import { resource } from '../../../shell/request/request-cache';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { readList } from './record-reads';
import type { RecordRow } from './record-row';

/** What is lost with records of a kind. What money or history hangs on, the service keeps, and says why. */
const LOSSES: Readonly<Partial<Record<string, (rows: readonly RecordRow[]) => Promise<string> | string>>> = {
  items: lostCombos,
  members([member]) {
    const points = money(Number(member?.['points_balance'] ?? 0));
    return points > 0 ? tr(`${number(points)} points will be lost.`) : '';
  },
};

/** The question before a record is deleted: its name, and what is lost with it. */
export async function deletionQuestion(type: string, id: number, question: string): Promise<string> {
  const rows = await readList(type).catch((): RecordRow[] => []);
  const row = rows.find(row => Number(row.id) === id);
  return [row?.name ?? row?.['code'], question, await deletionLosses(type, [id])].filter(Boolean).join('\n\n');
}

/** Empty when nothing is lost, and when nobody can tell. */
export async function deletionLosses(type: string, ids: readonly number[]): Promise<string> {
  try {
    const rows = (await readList(type)).filter(({ id }) => ids.includes(Number(id)));
    return (await LOSSES[type]?.(rows)) ?? '';
  } catch {
    return '';
  }
}

/** Combos that always come with one of the items. */
async function lostCombos(items: readonly RecordRow[]): Promise<string> {
  const ids = items.map(({ id }) => Number(id));
  const combos = await resource('combos');
  const lost = combos.filter(combo => combo.items.some(part => isFixed(part) && ids.includes(Number(part.item_id))));
  return lost.length
    ? [tr('These combos can then no longer be sold:'), ...lost.map(({ name }) => name)].join('\n')
    : '';
}
