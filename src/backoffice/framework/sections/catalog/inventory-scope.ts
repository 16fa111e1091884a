/*
 * Switches the ingredient list between one outlet and the whole company. The choice goes into the
 * shared state first, is stored with the company if the user may update stores, and then the route
 * is run again to show it.
 */
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import { currentCompany, currentStore } from '../../../../shell/current-outlet';
import { toast } from '../../../../shell/dialogs/notices';
import { route } from '../../../../shell/navigation/router';
import { can } from '../../../../shell/permissions';
import { api } from '../../../../shell/request/request';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';

type Scope = 'store' | 'company';

/** Lists the ingredients of this outlet or of all. Who may change outlets sets it for the whole company. */
export async function chooseInventoryScope(scope: Scope): Promise<void> {
  state.inventoryScope = scope;
  try {
    const company = currentCompany();
    if (company && can('stores', 'update')) {
      const company_id = currentStore()?.company_id;
      const { data } = await api<ReplyTo<'PATCH /api/company'>>(`/api/company?company_id=${company_id ?? ''}`, {
        method: 'PATCH',
        body: JSON.stringify({ company_id, inventory_scope: scope } satisfies SentTo<'PATCH /api/company'>),
      });
      // Takes the value from the reply, so that the company held here agrees with the server.
      company.inventory_scope = data.inventory_scope;
    }
    // Also reached without the right, when the choice was not sent.
    await route(true);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
  }
}
