import { resource } from '../../../shell/request/request-cache';
import { trAbout } from '../../../shell/texts/language';
import { registerCatalog } from '../../../subsystems';

/** A question that comes later would stand over what somebody types by then. */
const LONGEST_MS = 1500;

/**
 * What the question before items are deleted says about the combos that include them; nothing when there are none, or
 * when the service takes long to tell.
 */
export async function combosAtRisk(itemIds: readonly number[]): Promise<string> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<string>(done => {
    timer = setTimeout(done, LONGEST_MS, '');
  });
  // The question comes all the same.
  const note = readNote(itemIds).catch(() => '');
  return Promise.race([note, tooLate]).finally(() => clearTimeout(timer));
}

async function readNote(itemIds: readonly number[]): Promise<string> {
  const combos = await registerCatalog.posComboCatalog(await resource('combos'), false);
  const names = combos
    .filter(({ items }) => items?.some(({ item_id }) => itemIds.includes(Number(item_id))))
    .map(({ name }) => name);
  return names.length
    ? trAbout(names.join(', '), 'These combos include what you delete, and may go off sale: {x}')
    : '';
}
