import type { Order } from '../../../shared/records';
import { main } from './operations-context';

/** What a bill charges by time. */
export async function timers(_order: Order | number): Promise<void> {
  main.toast(main.tr('Timed items cannot be ended yet.'), 'error');
}

/** What can be done with a member's cards, in the dialog that shows them. */
export function walletControls(_wallet: object, _memberId: number): void {}
