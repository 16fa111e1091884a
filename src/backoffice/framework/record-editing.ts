import { showApp } from '../../shell/navigation/app-shell';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';
import { openResourceModal } from './editor/resource-editor';
import { openCatalogItem } from './sections/catalog/record-opening';

/** Opens the editor of a record, in the outlet that it belongs to; false when the open ticket can't be left. */
export async function editRecord(type: string, id: number, storeId: number | null): Promise<boolean> {
  if (storeId && storeId !== state.storeId && !moveTo(storeId)) return false;
  if (type === 'items') await openCatalogItem(id);
  else await openResourceModal(type, id);
  return true;
}

/** A ticket stays with its outlet: placed in another one, its lines would be charged and cooked there. */
function moveTo(storeId: number): boolean {
  if (!ticket.leaveTicket()) return false;
  state.storeId = storeId;
  beginCacheGeneration();
  showApp();
  return true;
}
