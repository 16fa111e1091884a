import { resource } from '../../../shell/request/request-cache';
import { trAbout } from '../../../shell/texts/language';
import { registerCatalog } from '../../../subsystems';

/** What the question before items are deleted says about the combos that include them; nothing when there are none. */
export async function combosAtRisk(itemIds: readonly number[]): Promise<string> {
  try {
    const combos = await registerCatalog.posComboCatalog(await resource('combos'), false);
    const names = combos
      .filter(({ items }) => items?.some(({ item_id }) => itemIds.includes(Number(item_id))))
      .map(({ name }) => name);
    return names.length
      ? trAbout(names.join(', '), 'These combos include what you delete, and may go off sale: {x}')
      : '';
  } catch {
    // The question comes all the same.
    return '';
  }
}
