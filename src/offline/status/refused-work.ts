import type { Refusal, StoredMutation } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { noteOwner } from '../../shell/late-replies';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { keepsOthersWorkOnly, offlineQueuedMutations } from '../device-queues';
import { HeldBack, isAddition } from '../replay/change-life';
import { maySetAside, stuckReason } from '../replay/stuck-work';
import { billNow, billOfEntry, type Entry, refusedFor, troubledEntries } from '../saved-entries';
import { refusedCount } from './offline-status';
import { paintOfflineStatus } from './offline-status-markup';
import { amountOf } from './refused-money';
import { needsOffice, remediesFor } from './remedies';
import { type Dish, dishesOf, readOffMenu } from './served-dishes';

/** Reads from the device all that somebody has to see to, and why: the register may have started anew since. Never fails. */
export async function readRefusals(): Promise<void> {
  if (!refusedCount() && !stuckReason()) return;
  const sameOwner = noteOwner();
  try {
    const entries = await troubledEntries();
    const changes = await offlineQueuedMutations();
    // Without an answer, what was known stands.
    await readOffMenu(entries).catch(() => undefined);
    const refusedToOthers = !entries.length && (await keepsOthersWorkOnly());
    if (!sameOwner()) return;
    state.offlineMode.refusedToOthers = refusedToOthers;
    const held = new HeldBack();
    state.offlineMode.refusals = entries
      .filter(entry => !isBehind(held, entry))
      .map(entry => refusalOf(entry, changes));
    paintOfflineStatus();
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

/** Nobody can do anything about it before what it waits for is seen to. */
function isBehind(held: HeldBack, entry: Entry): boolean {
  if (entry.kind === 'order') {
    held.addOrder(entry.order);
    return false;
  }
  const isHeld = held.holds(entry.change);
  held.add(entry.change);
  return isHeld;
}

function refusalOf(entry: Entry, changes: readonly StoredMutation[]): Refusal {
  const stuck = stuckReason(entry.id);
  return {
    entryId: entry.id,
    message: stuck ? `${tr(stuck)} ${tr(maySetAside(entry) ? WAITS : WAITS_TOO)}` : (refusedFor(entry) ?? ''),
    bill: billOfEntry(entry),
    what: entry.kind === 'order' ? guestsOf(entry) : whatOf(entry.change),
    remedies: remediesFor(entry, changes),
    needsOffice: !stuck && needsOffice(entry, changes),
  };
}

const WAITS = 'All that was saved after it waits for it.';
const WAITS_TOO = 'It may have been done before. All that was saved after it waits for it.';

/** Whose order it is: the service doesn't know it, and so their table may look free. */
function guestsOf(entry: Extract<Entry, { kind: 'order' }>): string {
  return [billNow(entry.order).table_name, namesOf(dishesOf(entry))].filter(Boolean).join(' · ');
}

const KINDS: [request: RegExp, name: string][] = [
  [/^POST .*\/lines$/, 'Items added'],
  [/^PATCH .*\/lines$/, 'Quantities changed'],
  [/\/payments$/, 'Payment'],
  [/\/checkout-adjustments$/, 'Charges changed'],
  [/\/split$/, 'Bill split'],
  [/\/status$/, 'Status changed'],
  [/\/orders\//, 'Table or guests changed'],
  [/\/reservations/, 'Reservation'],
  [/\/register-shifts/, 'Register shift'],
  [/\/topups$/, 'Top-up'],
  [/\/members\//, 'Member'],
  [/\/bookkeeping\//, 'Bookkeeping entry'],
];

/** What was to be done, in a few words. */
function whatOf(change: StoredMutation): string {
  const { method, path } = change.request;
  const [, name = 'Settings or prices'] = KINDS.find(([request]) => request.test(`${method} ${path}`)) ?? [];
  const entry: Entry = { kind: 'mutation', id: change.mutationId, change };
  return [tr(name), isAddition(change) ? namesOf(dishesOf(entry)) : moneyText(change)].filter(Boolean).join(': ');
}

/** Whose top-up it is, or what was paid out of the drawer, and how much: no bill says it. */
function moneyText(change: StoredMutation): string {
  const { path, body } = change.request;
  const [, id] = /^\/api\/members\/(-?\d+)\/topups$/.exec(path) ?? [];
  if (!id && !path.endsWith('/bookkeeping/entries')) return '';
  const what = id ? rowById(state.posData?.members, id)?.name : body['memo'];
  return [what, idr(amountOf(change))].filter(Boolean).join(' · ');
}

/** Mostly it is one of them that the menu no longer has, and the service only knows by number. */
function namesOf(dishes: Dish[]): string {
  return dishes.map(({ name, asked }) => `${name} × ${asked.quantity}`).join(', ');
}
