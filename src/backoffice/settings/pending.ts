import { draw } from '../../shared/html';
import { notBuilt } from '../../shared/not-built';
import type { Company } from '../../shared/records';
import { $ } from '../../shell/dom';
import { drawPlaceholder, placeholderCard } from '../../shell/navigation/placeholder-screen';
import { can } from '../../shell/permissions';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { framework } from '../../subsystems';

export async function renderStoreQrCode(_force = false): Promise<unknown> {
  return drawPlaceholder('QR-Code');
}

/** The QR code with which a table's guests order. */
export const showQr = notBuilt<[tableId: number]>('QR codes cannot be shown yet.');

/** The company's pages, below a head that is there already. */
const fillPanel = async (_company: Company): Promise<unknown> => draw($('#settings-panel')!, placeholderCard());

/** The page's look isn't set here yet. */
export function renderCustomerMenuSettings(_company: Company): Promise<unknown> {
  const editable = can('settings', 'update');
  const host = $('#settings-panel')!;
  return globalThis.NalvoOnlineOutlet!.mount({ ...services, host, storeId: Number(state.storeId), editable });
}
export const renderReceiptDesigner = fillPanel;

/** The platform's clients aren't listed yet. */
export const renderTeam = (force = false): Promise<unknown> => framework.renderResourceSection('team', force);
