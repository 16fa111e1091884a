import { toast } from '../../../shell/dialogs/notices';
import { keeper } from '../../../shell/kept-rows';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { cashierViewAllowed } from '../../frame/register-views';

interface KnownShift {
  owner: string;
  isOpen: boolean;
  isTold: boolean;
}

/** Whether this person's shift is open, as far as this page has heard. */
let known: KnownShift | undefined;

export function noteOpenShift(isOpen: boolean): void {
  const owner = keeper();
  if (known?.owner !== owner || known.isOpen !== isOpen) known = { owner, isOpen, isTold: false };
}

/** After cash was taken: says once that no shift counts it. `read` finds out where nobody has looked yet. */
export async function tellMissingShift(read: () => Promise<unknown>): Promise<void> {
  if (state.offlineMode.active || !cashierViewAllowed('shift')) return;
  if (known?.owner !== keeper()) await read().catch(noteSilentFailure);
  if (known?.owner !== keeper() || known.isOpen || known.isTold) return;
  known.isTold = true;
  toast(tr('Cash taken, but no shift is open to count it. Start one under “Shift”.'), 'notice');
}
