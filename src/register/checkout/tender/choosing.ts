import { field, setAmount } from '../../../shared/checkout/payment-form';
import { money } from '../../../shared/money/money';
import type { PaymentType } from '../../../shared/records';
import { enabledMethod, openAmount, read, type TenderPanel, write } from './panel';

/** Takes whatever is handed over, or nothing that is typed. */
const UNCAPPED: PaymentType[] = ['cash', 'points', 'free'];

/** Pays with a method from now on, and tells the dialog. */
export function choose(panel: TenderPanel, key: string): void {
  const method = enabledMethod(panel, method => method.key === key);
  if (!method) return;
  const before = panel.method;
  panel.method = method;
  panel.keepTip = false;
  panel.context.select(key);
  if (method.type === 'free') write(panel, 'points_used', '0');
  else if (before?.type === 'points' && method.type === 'cash') setAmount(panel.form, openAmount(panel));
  capAmount(panel);
  panel.render();
}

/** The same for a dialog that knows already. */
export function setMethod(panel: TenderPanel, key: string): void {
  panel.method = enabledMethod(panel, method => method.key === key);
  capAmount(panel);
  panel.render();
}

/** What is typed later stays as it is, and is refused where it is too much. */
function capAmount(panel: TenderPanel): void {
  if (!panel.method || UNCAPPED.includes(panel.method.type)) return;
  const entered = read(panel, 'amount');
  const capped = money(Math.max(0, Math.min(Number(entered) || 0, openAmount(panel))));
  if (String(capped) !== entered) setAmount(panel.form, capped);
}

export function clearTender(panel: TenderPanel): void {
  panel.method = null;
  panel.keepTip = false;
  panel.context.clear();
  write(panel, 'points_used', '0');
  field(panel.form, 'amount')!.disabled = false;
  setAmount(panel.form, panel.due);
  panel.render();
}
