import type { ReceiptProfile } from '../../../../src/print/document/receipt-data';
import type { CashierProfile } from '../../../../src/shared/records';
import { drawerAnswer } from '../../../printers/pretend-printers';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';

/** What the register's settings ask beside the outlet's profile. */
export const registerSettings: Family = ({ records, printers }) =>
  newRoutes()
    // The drawer hangs on a printer that the service can reach itself.
    .post('/api/cashier-profile/cash-drawer', async c => {
      const { store_id, printer_id } = await bodyFields(c);
      const profile = records.get('cashier-profiles', requireStore(c.var.account, store_id)!);
      const { lobby, devices = [] } = (profile as unknown as CashierProfile).printers;
      const asked = printer_id ? devices.filter(({ id }) => id === printer_id) : lobby;
      const reached = asked.some(({ type }) => type === 'lan');
      const unreached = { pulsed: false, reason: 'No cashier printer can be reached.' };
      return { data: reached ? drawerAnswer(printers.conditions) : unreached };
    });

/** The cashier's template decides whether registers print a checker copy. */
export function followCheckerMode({ records }: Service, { id, layout }: ReceiptProfile & Row): void {
  const profile = records.get('cashier-profiles', id);
  if (profile)
    records.change('cashier-profiles', profile, { checker_mode: layout?.templates?.lobby?.checker === true });
}
