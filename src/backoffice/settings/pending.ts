import type { Company } from '../../shared/records';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { framework } from '../../subsystems';

/** The page's look isn't set here yet. */
export function renderCustomerMenuSettings(_company: Company): Promise<unknown> {
  const editable = can('settings', 'update');
  const host = $('#settings-panel')!;
  return globalThis.NalvoOnlineOutlet!.mount({ ...services, host, storeId: Number(state.storeId), editable });
}

/** The platform's clients aren't listed yet. */
export const renderTeam = (force = false): Promise<unknown> => framework.renderResourceSection('team', force);
