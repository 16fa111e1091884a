/*
 * Lists the lines of an order that are billed by time, and starts, finishes or corrects their
 * sessions. Buttons carry the order and line ids, which come back as marks to the actions. A
 * change is sent first; then the order is read again, handed over as the newer bill, the screen
 * refreshed and the dialog redrawn. Since reading takes time, `noteDialog` is called beforehand
 * and its answer asked afterwards, so a late reply doesn't cover another dialog.
 */
import { isOpenBill } from '../../../shared/bills';
import { lineDetails } from '../../../shared/catalog/item-names';
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { Order, OrderLine, TimedSession } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { choiceField } from '../../../shared/screen/fields';
import { ask } from '../../../shared/screen/layer';
import type { Marks } from './click-actions';
import { actionButton, moneyText, refreshAfterChange, showDialog } from './operation-parts';
import { main } from './operations-context';
import { runningEstimate, runningTime } from './running-figures';
import { correctSession } from './timed-correction';

/**
 * The keys are the values sent to the service. With blocks of 60 minutes, 61 minutes are charged
 * as 61 by "minute" and as 120 by "block".
 */
const ROUNDINGS = { minute: 'Each started minute', block: 'Each started billing block' };

/** The guest wants to pay and leave, and only the service can end a session. */
const BY_HAND =
  'Sessions can’t be changed without a network. Note the time and take the money. When the network is back, finish the session, correct its end, and record the payment.';

/** Offers the timed items of the bill at the side of the floor, and of the order on show. */
export function mountTimerButton(): void {
  const { state, can, tr, controlIcon } = main;
  // Offline no button is added, though `timers` itself can still open and then explains what to do
  // by hand.
  if (!can('orders', 'update') || state.offlineMode.active) return;
  const bill = state.cashierTableOrder;
  const totals = document.querySelector('.cashier-occupied-panel .cashier-occupied-totals');
  // The wrapper's id shows that the button is already there, so repeated calls add no second one.
  if (bill && totals && !document.querySelector('#pos-table-timers')) {
    const button = actionButton('timers', 'Timed items', html`data-order-id="${bill.id}"`);
    totals.after(nodesOf(html`<div id="pos-table-timers">${raw(button)}</div>`));
  }
  const shown = state.cashierSelectedOrderId;
  const actions = document.querySelector('.cashier-reference-actions');
  // Searches within these actions alone, as the floor's panel may hold a button for the same
  // operation.
  if (!shown || !actions || actions.querySelector('[data-pos-operation="timers"]')) return;
  actions.append(
    nodesOf(
      html`<button type="button" class="button" data-pos-operation="timers" data-order-id="${shown}" title="${tr('Timed-item billing')}">${raw(controlIcon('shift'))}<span>${tr('Timed items')}</span></button>`,
    ),
  );
}

/** Shows what an order charges by time. Sessions are started and ended there. */
export async function timers(orderOrId: Order | number): Promise<void> {
  // Has to come before the read. An order passed in whole spares that read, which `showAgain`
  // makes use of.
  const stillHere = main.noteDialog();
  const order = typeof orderOrId === 'object' ? orderOrId : await readOrder(orderOrId);
  if (!stillHere()) return;
  const { tr } = main;
  const lines = order.lines.filter(isTimed);
  const isOpen = isEditable(order);
  const isOffline = main.state.offlineMode.active;
  const hint =
    'Running totals are provisional. Finish every session before checkout. A session is one item; add separate lines for multiple guests.';
  const none =
    'No time-billed items on this order. Configure an item as a time item in Backoffice, then add it to the order.';
  // The buttons need an open bill and a connection. The two are kept apart because the warning
  // about working by hand appears just for an open bill without a network.
  const cards = lines.map(line => timerCard(order, line, isOpen && !isOffline));
  showDialog({
    title: 'Timed-item billing',
    wide: true,
    body: html`<p class="quiet"><span data-no-translate>${order.order_number}</span> · ${tr(hint)}</p>
      <div class="timed-items">${raw(isOpen && isOffline && html`<p class="note warn">${tr(BY_HAND)}</p>`)}${raw(cards.length ? cards : html`<p class="note">${tr(none)}</p>`)}</div>`,
    footer: html`<button type="button" class="button modal-cancel">${tr('Close')}</button>`,
  });
}

async function readOrder(id: number): Promise<Order> {
  return (await main.api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`)).data;
}

function isTimed({ timed_session, item_id, sale_unit }: OrderLine): boolean {
  const item = main.state.posData?.items?.find(({ id }) => id === item_id);
  // Any one sign is enough. A line with a session stays listed even if its item can't be found in
  // the catalogue or the catalogue isn't loaded.
  return !!timed_session || !!item?.is_time_item || sale_unit === 'min';
}

/** Also after a deposit: its hours are still to come. */
function isEditable(order: Order): boolean {
  return main.can('orders', 'update') && isOpenBill(order);
}

function timerCard(order: Order, line: OrderLine, mayChange: boolean): Markup {
  const { tr, dateTime, number } = main;
  const { unit_price, line_total, sale_unit_amount, timed_session: session } = line;
  // The count is shown before a session starts, as in " × 3", since starting turns the line into
  // one.
  const several = !session && line.quantity > 1 && ` × ${number(line.quantity)}`;
  const isRunning = !!session && !session.ended_time;
  const [status, look] = !session ? ['Not started', ''] : isRunning ? ['Running', 'accent'] : ['Finished', 'good'];
  // A finished session shows its end and charged minutes, a running one its time so far. Without a
  // session this is undefined, and `times` leaves it out.
  const ended = session?.ended_time
    ? html`${tr('End')}: ${dateTime(session.ended_time)} · ${number(session.charged_minutes ?? 0)} ${tr('minutes')}`
    : session && runningTime(session);
  const times = session && html`<p>${tr('Start')}: ${dateTime(session.started_time)}</p><p>${raw(ended)}</p>`;
  // Charge and estimate exclude each other: the first needs an end, the second a session without
  // one. A line not yet started has neither.
  const charge =
    session?.ended_time &&
    html`<p class="timed-charge">${tr('Item charge')}: <b class="figure">${moneyText(line_total)}</b></p>`;
  const estimate =
    isRunning &&
    html`<p class="timed-charge">${tr('Estimated item charge')}: ${raw(runningEstimate(session, unit_price))}</p>
      <p class="quiet">${tr('Before discounts, tax and fees. Final time is calculated by the server.')}</p>`;
  // The minutes in the price come from the session if there is one, then from the line's sale
  // unit, and otherwise count as 1.
  return html`<section class="timed-item">
    <header><h3 data-no-translate>${raw(main.placedLineName(line))}${several}</h3><span class="badge ${look}">${tr(status)}</span></header>
    <p class="quiet"><span data-no-translate>${lineDetails(line)}</span> / ${number(session?.unit_minutes ?? sale_unit_amount ?? 1)} ${tr('minutes')}</p>
    ${raw(times)}
    ${raw(charge || estimate)}
    ${raw(mayChange && controls(order.id, line, session ? (isRunning ? 'running' : 'finished') : 'new'))}
  </section>`;
}

function controls(orderId: number, { id: lineId, quantity }: OrderLine, stage: 'new' | 'running' | 'finished'): Markup {
  const { tr } = main;
  // The quantity travels along so that `timerAction` can ask before starting a line that counts
  // more than one.
  const marks = html`data-order-id="${orderId}" data-line-id="${lineId}" data-quantity="${quantity}"`;
  if (stage === 'finished') return actionButton('timer-correct', 'Correct start / end', marks);
  if (stage === 'running') return actionButton('timer-finish', 'Finish session', marks, 'primary');
  const choices = Object.entries(ROUNDINGS).map(([value, label]) => ({ value, label: tr(label) }));
  // The line's id in the name keeps the choices of several unstarted lines apart, and
  // `timerAction` finds the chosen one by the same name.
  const rounding = choiceField({ name: `rounding-${lineId}`, label: tr('Rounding'), value: 'minute' }, choices);
  return html`${raw(rounding)}${raw(actionButton('timer-start', 'Start now', marks, 'primary'))}`;
}

/** Starts, ends or corrects the session of a line. */
export async function timerAction({ orderId, lineId, control }: Marks, action: 'start' | 'finish'): Promise<void> {
  const button = control as HTMLButtonElement;
  // A disabled button means that its request is under way, so a second click is dropped.
  if (button.disabled) return;
  // Asked before the button is disabled, so declining leaves it ready for use.
  if (action === 'start' && Number(button.dataset['quantity']) > 1 && !(await startsOne())) return;
  button.disabled = true;
  // Read before the request is sent. Where no choice is on the page, as for a running session, the
  // rounding falls back to "minute".
  const chosen = document.querySelector<HTMLInputElement>(`[name="rounding-${lineId}"]:checked`);
  try {
    const rounding = (chosen?.value ?? 'minute') as TimedSession['rounding'];
    await changeSession(orderId, lineId, { action, rounding });
  } catch (failure) {
    // A failed change can be tried again, and the error goes on to the caller.
    button.disabled = false;
    throw failure;
  }
  // Stands outside the `try`: the change has been made by now, so a failed reload must not free
  // the button to send it again.
  await showAgain(orderId);
}

/** The service makes one of however many the line counts, and nobody would pay for the others. */
function startsOne(): Promise<boolean> {
  const { tr } = main;
  return ask({
    host: document.querySelector('#modal-root')!,
    tr,
    title: tr('Start one session?'),
    text: tr(
      'This line counts more than one. The session turns it into one, and only the time of one guest is charged. For the others, add a line each.',
    ),
    yes: tr('Start one session'),
  });
}

async function changeSession(
  orderId: number,
  lineId: number,
  change: SentTo<'POST /api/orders/{id}/timed-items/{line}'>,
): Promise<void> {
  const url = `/api/orders/${orderId}/timed-items/${lineId}`;
  // Tells from a fresh read whether the change took effect: an object for yes, null for no. A
  // started line has a session and a finished one has an end. A correction can't be told this way,
  // as the session had both times before, so the answer is undefined.
  const arrived = async () => {
    const session = (await readOrder(orderId)).lines.find(({ id }) => id === lineId)?.timed_session;
    if (change.action === 'start') return session ? {} : null;
    if (change.action === 'finish') return session?.ended_time ? {} : null;
    return undefined;
  };
  await main.sendChange(url, { method: 'POST', body: JSON.stringify(change), arrived });
}

async function showAgain(orderId: number): Promise<void> {
  // Guards just the redrawing of the dialog. The bill and the screen are brought up to date even
  // if the person has moved on.
  const stillHere = main.noteDialog();
  const order = await readOrder(orderId);
  // The payment goes by the bill in hand, which still has the session as it was.
  main.takeNewerBill(order);
  await refreshAfterChange();
  // Passes the order already read, so the dialog is drawn from the same bill that was handed over
  // above.
  if (stillHere()) await timers(order);
}

/** Asks when a finished session really began and ended. */
export async function correctTimes({ orderId, lineId }: Marks): Promise<void> {
  // The order is read anew so that the fields start from current times. If the line has no
  // session, or the dialog has changed meanwhile, nothing opens.
  const stillHere = main.noteDialog();
  const { lines } = await readOrder(orderId);
  const session = lines.find(({ id }) => id === lineId)?.timed_session;
  if (session && stillHere())
    correctSession(
      session,
      change => changeSession(orderId, lineId, change),
      () => showAgain(orderId),
    );
}
