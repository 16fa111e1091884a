/*
 * Turns the state of offline work into the rail's button and its popover, and keeps both current
 * on the page. One reading of the counts is made for each drawing and handed to both parts, so
 * they agree on the numbers. Whether the details are open is kept nowhere but in the popover's
 * hidden attribute, which drawing reads back. Painting patches what already stands in a place, and
 * empties the place when there is nothing to tell.
 */
import { X } from 'lucide';
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { patchElement } from '../../shared/page/patch';
import type { Refusal } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { localFirstEnabled } from '../device-support';
import { stuckReason } from '../replay/stuck-work';
import { type ChangedBill, changedBills, forgetChangedBill } from './changed-bills';
import { offlinePendingCount, refusedCount } from './offline-status';
import { REMEDIES } from './remedies';
import { unsentWork, waitsForSignIn } from './unsent-work';

export const POPOVER = 'cashier-offline-popover';

/**
 * How offline work stands, for the register's rail, with its details; nothing while there is none. A register with its own
 * database always works that way: there only what was refused, or a session that ended, needs somebody.
 */
export function offlineStatusControlMarkup(): Markup | undefined {
  const { active, syncing, sessionEnded } = state.offlineMode;
  const work = savedWork();
  const needsSomebody = work.failed || work.changed.length > 0 || sessionEnded;
  if (!needsSomebody && (localFirstEnabled() || !(active || syncing || work.waiting))) return undefined;
  // What needs somebody comes before being offline: an active register with one refusal is
  // "failed". "pending" is left for work that waits or syncs while the register isn't offline.
  const tone = needsSomebody ? 'failed' : active ? 'active' : 'pending';
  return html`<div class="cashier-offline-status ${tone}">${raw(toggle(work))}${raw(popover(work))}</div>`;
}

/**
 * One reading of the counts, which the button and the popover share.
 */
interface SavedWork {
  /**
   * May include refused operations, depending on how the device counts, so this and `failed` must
   * not be added up.
   */
  waiting: number;
  /** Refused by the service. */
  failed: number;
  /** Bills that cost something else at the service. */
  changed: ChangedBill[];
  /** When the copy of the outlet was made. */
  savedAt: string | undefined;
}

/**
 * `failed` prefers the length of the list that was read: with 3 refused by the device's count and
 * 2 in the list it is 2. An empty or unread list falls back to the device's count. A missing or
 * zero time in the report falls back to that of the snapshot; without either, `savedAt` stays
 * undefined.
 */
function savedWork(): SavedWork {
  const { status, snapshot, refusals } = state.offlineMode;
  const savedAt = Number(status?.snapshotSavedAt) || snapshot?.savedAt;
  return {
    waiting: offlinePendingCount(),
    // What only waits for another refused change is seen to with that.
    failed: refusedCount() || stuckReason() ? refusals?.length || refusedCount() : 0,
    changed: changedBills(),
    savedAt: savedAt ? dateTime(savedAt) : undefined,
  };
}

/** The register may be drawn anew while somebody reads the details. */
const isOpen = () => !!$(`#${POPOVER}:not([hidden])`);

/**
 * The order is the priority: an ended session hides a running sync, which in turn hides refusals
 * and changed bills. "SYNC" is what remains for work that merely waits while the register is
 * online.
 */
function stateWord({ failed, changed }: SavedWork): string {
  if (state.offlineMode.sessionEnded) return 'SIGN IN AGAIN';
  if (state.offlineMode.syncing) return 'SYNCING';
  if (failed || changed.length) return 'SYNC ISSUE';
  return state.offlineMode.active ? 'OFFLINE' : 'SYNC';
}

function toggle(work: SavedWork): Markup {
  const { waiting, failed, savedAt } = work;
  const word = stateWord(work);
  // Parts that are 0 or undefined drop out. Offline with 2 waiting, none refused and no saved
  // copy, it reads "OFFLINE. 2 operations waiting. Tap for details."
  const name = [
    word,
    `${waiting} operation${waiting === 1 ? '' : 's'} waiting`,
    failed && `${failed} need attention`,
    savedAt && `Data saved ${savedAt}`,
    'Tap for details.',
  ]
    .filter(Boolean)
    .join('. ');
  // 100 and more show as "99+", but the label keeps the exact number. At 0 the badge is left out
  // altogether.
  const count = html`<b class="offline-count" aria-label="${waiting} waiting">${waiting > 99 ? '99+' : waiting}</b>`;
  return html`<button type="button" class="offline-toggle" data-offline-status-toggle aria-expanded="${String(isOpen())}" aria-controls="${POPOVER}" aria-haspopup="dialog" aria-label="${name}" title="${name}">
    <i class="offline-dot" aria-hidden="true"></i><span>${tr(word)}</span>${raw(waiting > 0 && count)}
  </button>`;
}

function popover({ waiting, failed, changed, savedAt }: SavedWork): Markup {
  // The single `refusal` fills in only while the list is undefined. A list that was read and is
  // empty stays empty.
  const { active, syncing, sessionEnded, refusal, refusals = refusal ? [refusal] : [] } = state.offlineMode;
  const row = (label: string, value: string | number) => html`<div><dt>${tr(label)}</dt><dd>${value}</dd></div>`;
  const syncWord = syncing ? 'Synchronizing…' : sessionEnded ? 'Sign in again' : 'Try sync now';
  const sync = html`<button type="button" class="button primary" data-offline-sync-now${raw(syncing && html` disabled`)}>${tr(syncWord)}</button>`;
  const settings = html`<a class="button" href="#pos/settings" data-action="cashier-settings">${tr('Offline settings')}</a>`;
  // "Need attention" adds both kinds: 2 refusals and 1 changed bill show 3. The sync button is
  // offered when something waits, when a refusal isn't solely somebody else's, or when the session
  // has ended; a changed bill alone doesn't bring it, as sending again wouldn't alter that bill.
  return html`<section class="offline-popover" id="${POPOVER}" role="dialog" aria-label="${tr('Offline status details')}"${raw(!isOpen() && html` hidden`)}>
    <header>
      <div>
        <small class="quiet">${tr('Register status')}</small>
        <strong>${headline()}</strong>
      </div>
      <button type="button" class="button plain icon-only" data-offline-status-close aria-label="${tr('Close offline status')}">${raw(icon(X))}</button>
    </header>
    <dl>
      ${raw([
        row('Waiting to sync', waiting),
        row('Need attention', failed + changed.length),
        row('Saved outlet data', savedAt ?? tr('Not available')),
      ])}
    </dl>
    ${raw(failed + changed.length > 0 && html`<div class="offline-refusals">${raw(failed > 0 && refusals.map(refusalNotice))}${raw(changed.map(changedNotice))}</div>`)}
    ${raw(sessionEnded ? html`<p>${waitsForSignIn()}</p>` : html`<p>${tr(summary(failed + changed.length))}${raw(active && html` ${tr('Internet services and evidence uploads wait for reconnection.')}`)}</p>`)}
    <footer>${raw((waiting > 0 || (failed > 0 && !isOfOthers()) || sessionEnded) && sync)}${raw(can('settings') && settings)}</footer>
  </section>`;
}

/**
 * An ended session comes before online and offline. The sentence is translated with {work} still
 * in it, and the amount of work is filled in afterwards, so the text to translate stays the same
 * whatever waits.
 */
function headline(): string {
  const { active, sessionEnded } = state.offlineMode;
  if (!sessionEnded) return tr(active ? 'Offline — saved outlet copy' : 'Online');
  const work = unsentWork();
  return work ? tr('Sign in again: {work} not sent').replace('{work}', work) : tr('Sign in again');
}

/** Whoever stands here can see to it. */
function refusalNotice({ entryId, message, bill, what, remedies = [], needsOffice }: Refusal): Markup {
  const named = bill && html`<strong data-no-translate>${refusedBillText(bill)}</strong>`;
  // The remedy "aside" also serves as the mark of stuck work: it takes away both the payment
  // advice and the button to the bill.
  const isStuck = remedies.includes('aside');
  // A refused payment with no remedies gets the advice about giving money back. One that offers
  // "drop" doesn't, because there the refused payment itself can be dropped.
  const takenMoney = bill?.isPayment && !isStuck && !remedies.includes('drop');
  return html`<div class="note warn offline-refusal">
    ${raw(named)}${raw(what && html`<span data-no-translate>${what}</span>`)}<span>${message}</span>
    ${raw(takenMoney && html`<small>${tr(PAYMENT_ADVICE)}</small>`)}${raw(needsOffice && html`<small>${tr(OFFICE_ADVICE)}</small>`)}
    <div class="offline-remedies">
      ${raw(bill && !isStuck && isThere(bill) && html`<button type="button" class="button" data-refused-bill="${bill.id}">${tr('Open bill')}</button>`)}
      ${raw(remedies.map(name => html`<button type="button" class="button" data-refusal-remedy="${name}" data-entry-id="${entryId}">${tr(REMEDIES[name].label)}</button>`))}
    </div>
  </div>`;
}

/** An order that the service refused is no bill anywhere, unless the register works from what the device has. */
const isThere = ({ id }: { id: number }) => id > 0 || !!rowById(state.posData?.orders, id);

/**
 * A bill gets one sentence: `over` is told unless it is 0, otherwise `due`. noteBooked stores a
 * bill only when one of the two reaches 0.01, so the sum told isn't zero.
 */
function changedNotice({ entryId, bill, over, due }: ChangedBill): Markup {
  const text = over ? tr(COSTS_LESS).replace('{amount}', idr(over)) : tr(COSTS_MORE).replace('{amount}', idr(due));
  return html`<div class="note warn offline-refusal">
    <strong data-no-translate>${refusedBillText(bill)}</strong><span>${text}</span>
    <div class="offline-remedies">
      <button type="button" class="button" data-refused-bill="${bill.id}">${tr('Open bill')}</button>
      <button type="button" class="button" data-changed-bill="${entryId}">${tr('Seen')}</button>
    </div>
  </div>`;
}

/**
 * {amount} has to stay in both sentences, since the sum is put in its place after translation.
 */
const COSTS_LESS = 'The bill costs less at the service by now: {amount} of what was taken is not booked.';
const COSTS_MORE = 'The bill costs more at the service than its guests were told: {amount} is still due.';

/** Somebody knows of it now. */
export function leaveChangedBill(entryId: string): void {
  // Forgotten first, because painting reads the stored list again and would otherwise show the
  // notice once more.
  forgetChangedBill(entryId);
  paintOfflineStatus();
}

/** No refusal says what stands against a payment: sent again, it may be welcome, and the guests are gone. */
const PAYMENT_ADVICE =
  'Press “Try sync now” first. If the bill was paid or changed elsewhere meanwhile, put it right at another register, or give this money back.';

const OFFICE_ADVICE =
  'If an item is sold out, put its stock right in the office, then press “Try sync now”: that books the sale.';

/**
 * Notices of refused and of changed bills name their bill alike through this.
 */
export function refusedBillText({ number, amount }: NonNullable<Refusal['bill']>): string {
  return `${number} · ${idr(amount)}`;
}

/** Nothing that was refused is this person's own. */
const isOfOthers = () =>
  refusedCount() > 0 && state.offlineMode.refusals?.length === 0 && !!state.offlineMode.refusedToOthers;

/**
 * Gives the English sentence, which the popover translates. `failed` here counts refusals and
 * changed bills together. Being offline comes first, so beside it refusals are told by their own
 * notices alone.
 */
function summary(failed: number): string {
  if (state.offlineMode.active)
    return 'POS pages are using the downloaded outlet copy. Safe changes remain on this device and replay in order after reconnection.';
  // Needs a list that was read and is empty. While it is still undefined, the general sentence
  // below is used.
  if (isOfOthers())
    return 'Saved work of another employee was refused. Only they can see to it, by signing in here again.';
  if (failed) return 'One or more saved operations need attention. Nothing has been discarded.';
  return 'Saved operations are waiting to synchronize.';
}

/** Shows wherever the register's rail stands what changed since it was drawn: a payment has one too. Open details stay open. */
export function paintOfflineStatus(): void {
  for (const place of $$('[data-offline-status]')) paintPlace(place);
}

function paintPlace(place: HTMLElement): void {
  // Has to be read before the patch or the drawing, which may replace the very popover it looks
  // for.
  const wasOpen = $(`#${POPOVER}:not([hidden])`, place);
  const markup = offlineStatusControlMarkup();
  // Somebody may be pressing it.
  if (markup && place.firstElementChild) patchElement(place.firstElementChild, nodesOf(markup).firstElementChild!);
  else draw(place, markup ?? html``);
  if (wasOpen) showOfflineStatusPopover(true);
}

/** Only the rail on top can be pressed. */
export function showOfflineStatusPopover(open: boolean): void {
  // The last place in the page's order counts as the one on top. With no such place on the page,
  // nothing happens.
  const place = $$('[data-offline-status]').at(-1);
  const popover = place && $(`#${POPOVER}`, place);
  // The popover and its button change together, so that aria-expanded tells what is really shown.
  if (popover) popover.hidden = !open;
  if (place) $('[data-offline-status-toggle]', place)?.setAttribute('aria-expanded', String(open));
}
