import { addedLines, hasDishes } from '../../shared/added-dishes';
import type { LocalPlacement, Order, OrderPayload, SavedRequest } from '../../shared/records';
import { namedToast } from '../../shell/dialogs/notices';
import { keepRows, keptRows } from '../../shell/kept-rows';
import { trAbout } from '../../shell/texts/language';
import { isSameChange } from './renewed-changes';
import type { ReplayRun } from './replay-run';

/*
 * Dishes that were sent for a bill and got no answer, and which the device keeps since: they may stand there already. Before
 * they go out, the bill is looked at.
 */

const KEY = 'kuvo.unsure-additions';
const MOST = 50;

/** The device keeps them as the change with this `clientId`. */
export function noteUnsureAddition(placement: LocalPlacement): void {
  keepRows(KEY, [placement, ...keptRows<LocalPlacement>(KEY)].slice(0, MOST));
}

/** The bill that has the dishes of a saved change already. It fails when the bill can't be read: then the change waits. */
export async function billWithThem(
  mutationId: string,
  { path }: SavedRequest,
  { request }: Pick<ReplayRun, 'request'>,
): Promise<Order | undefined> {
  const sent = keptRows<LocalPlacement>(KEY).find(({ clientId }) => isSameChange(clientId, mutationId));
  if (!sent) return undefined;
  const { data: bill } = await request<{ data: Order }>(path.replace(/\/lines$/, ''), { offlineReplay: true });
  const { lines }: OrderPayload = JSON.parse(sent.key);
  if (!hasDishes(addedLines(bill.lines, sent), lines)) return undefined;
  const text = 'The items that you added had arrived before the connection was lost. They stand on the bill once: {x}';
  namedToast(trAbout(bill.order_number, text), 'notice');
  return bill;
}
