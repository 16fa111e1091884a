import { sum } from '../../../shared/money/money';
import { tablesOf } from '../../../shared/order-tables';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Epoch, Order, PosData, Table, TicketDraft } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { cashierTableShape } from '../../../shared/table-shape';
import { orderNumber } from '../../../shared/texts/order-number';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { storeDateTimeInput } from '../../../shell/texts/store-time';
import { ticketsWithoutPlace } from '../../ticket/drafts/bill-additions';
import { cashierSavedDrafts } from '../../ticket/drafts/ticket-draft';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { extendedOrder } from '../../ticket/ticket-state';
import { amountDue, cashierOpenOrderBoard, countOfLines } from './open-order-board';

/** From here on tables are drawn smaller, so that most of the floor is seen at once. */
const MANY_TABLES = 42;

/** The tables of the chosen area, each with who is at it and what its bill still owes. */
export function tableBoard(data: PosData): Markup {
  const drafts = cashierSavedDrafts();
  const loose = ticketsWithoutPlace(drafts).filter(({ meta }) => meta.channel === 'dine_in');
  const floor: Floor = {
    bills: billsByTable(data),
    drafts: draftsByTable(drafts, data),
    reserved: reservedTables(data),
  };
  const tables = data.tables.filter(table => table.active && isInChosenGroup(table));
  // Guests who eat here without a table are on no tile, nor are those whose table was taken off the floor.
  const shown = new Set(data.tables.filter(({ active }) => active).map(({ id }) => Number(id)));
  const hasTile = (order: Order) => order.channel === 'dine_in' && tablesOf(order).some(id => shown.has(id));
  const services = data.orders.filter(order => !hasTile(order) && cashierUnpaidOrder(order));
  const none = html`<p class="empty">${tr('No tables in this group')}</p>`;
  return html`<section class="card cashier-table-board">
    <header class="cashier-board-head">
      <h2>${tr('Tables')}</h2>
      ${raw(tableCounts(tables, floor))}
      ${raw(unplacedButton(loose.length))}
    </header>
    <div class="cashier-table-grid${tables.length > MANY_TABLES && ' many'}">${raw(tables.map(table => tile(table, floor)))}</div>
    ${raw(!tables.length && none)}
    ${raw(services.length > 0 && cashierOpenOrderBoard({ orders: services }, null, ''))}
  </section>`;
}

interface Floor {
  /** The newest of a table first: that is the one that people still order on. */
  bills: Map<number, Order[]>;
  drafts: Map<number, TicketDraft>;
  reserved: Map<number, Epoch>;
}

function billsByTable({ orders }: PosData): Map<number, Order[]> {
  const bills = new Map<number, Order[]>();
  const unpaid = orders.filter(order => order.channel === 'dine_in' && cashierUnpaidOrder(order));
  for (const order of unpaid.sort((one, other) => other.create_time - one.create_time))
    for (const table of tablesOf(order)) bills.set(table, [...(bills.get(table) ?? []), order]);
  return bills;
}

/** Of several tickets for a table, the last saved one. What adds to a bill is where that is by now. */
function draftsByTable(drafts: TicketDraft[], { orders }: PosData): Map<number, TicketDraft> {
  const found = new Map<number, TicketDraft>();
  for (const draft of [...drafts].reverse()) {
    const { editingOrderId, meta } = draft;
    const bill = editingOrderId && orders.find(({ id }) => sameId(id, editingOrderId));
    const place = bill && cashierUnpaidOrder(bill) ? bill : { ...meta, table_id: Number(meta.table_id) };
    if (place.channel === 'dine_in') for (const table of tablesOf(place)) found.set(table, draft);
  }
  return found;
}

function isInChosenGroup(table: Table & { group_id?: number | null }): boolean {
  const { cashierTableGroup: group } = state;
  return group === 'all' || String(table.table_group_id ?? table.group_id) === String(group);
}

function tableCounts(tables: Table[], { bills }: Floor): Markup {
  const occupied = tables.filter(({ id }) => bills.has(Number(id))).length;
  const counts = { total: tables.length, occupied, available: tables.length - occupied };
  const texts = Object.entries(counts).map(([name, count]) => html`<span>${tr(`${count} ${name}`)}</span>`);
  return html`<p class="table-counts quiet">${raw(texts)}</p>`;
}

function unplacedButton(count: number): Markup | null {
  if (!count) return null;
  return html`<button type="button" class="button" data-pos-open-drafts>${tr('Unplaced tickets')} (${count})</button>`;
}

interface TileLook {
  /** What a press does, as the attributes of the tile. */
  opens: Markup;
  look: string;
  content: Markup;
  label: string;
}

/** As many letters of a name fit on a line of its tile. */
const ONE_LINE = 11;

function tile(table: Table, floor: Floor): Markup {
  const { name, capacity, max_guests } = table;
  const { opens, look, content, label } = tileLook(table, floor);
  const current = look.includes('selected') && html` aria-current="true"`;
  return html`<button type="button" class="floor-table ${cashierTableShape(table)} ${look}${name?.length > ONE_LINE && ' long'}" ${raw(opens)} aria-label="${label}"${raw(current)}>
    <strong data-no-translate>${name}</strong>
    ${raw(content)}
    <small class="table-seats">${capacity || max_guests || ''}</small>
  </button>`;
}

function tileLook(table: Table, { bills, drafts, reserved }: Floor): TileLook {
  const id = Number(table.id);
  const [bill, ...others] = bills.get(id) ?? [];
  const draft = drafts.get(id);
  const taken = bill ? `${billLook(bill)} ${others.length ? 'several ' : ''}` : '';
  const label = bill
    ? `${tr(`${table.name}, occupied, ${bill.order_number}`)}, ${dueText(bill, others)}`
    : tr(`${table.name}, available`);
  const isCurrent = state.cart.length > 0 && isForTable(id);
  const unplaced = isCurrent ? state.cart : draft?.cart;
  if (unplaced) {
    return {
      opens: draft && !isCurrent ? html`data-pos-resume-draft="${draft.id}"` : opener(id, bill),
      look: `${taken}unplaced${isCurrent && !taken.includes('selected') ? ' selected' : ''}`,
      content: html`<span class="cashier-table-state">${tr('Unplaced')}</span><span>${countOfLines(unplaced)}</span>${raw(bill && dueOf(bill, others))}`,
      label: `${label}, ${tr('Unplaced')} ${countOfLines(unplaced)}`,
    };
  }
  if (bill) {
    const waits = waitsToPay(bill) && tr('Waiting to pay');
    return {
      opens: opener(id, bill),
      look: waits ? `${taken}paying` : taken,
      content: html`<span class="cashier-table-state">${tr('Occupied')}</span>
        <span class="table-bill" data-no-translate>${raw(orderNumber(bill.order_number))}</span>
        ${raw(dueOf(bill, others))}
        ${raw(!!waits && html`<span class="table-paying">${waits}</span>`)}`,
      label: waits ? `${label}, ${waits}` : label,
    };
  }
  const expected = reserved.get(id);
  const time = expected && storeDateTimeInput(expected).slice(-5);
  return {
    opens: opener(id),
    look: `free${isForTable(id) ? ' selected' : ''}${time ? ' reserved' : ''}`,
    content: time
      ? html`<span class="cashier-table-state">${tr('Reserved')}</span><span>${time}</span>`
      : html`<span class="cashier-table-state" aria-hidden="true">＋</span>`,
    label: time ? `${label}, ${tr('Reserved')} ${time}` : label,
  };
}

/** The ticket in hand will be this table's. */
function isForTable(id: number): boolean {
  const bill = extendedOrder();
  if (bill) return bill.channel === 'dine_in' && tablesOf(bill).includes(id);
  return state.cartMeta.channel === 'dine_in' && String(state.cartMeta.table_id) === String(id);
}

function opener(id: number, bill?: Order): Markup {
  return bill ? html`data-pos-table-order="${bill.id}" data-table-id="${id}"` : html`data-pos-table="${id}"`;
}

/** What the table's other bills come to stands apart: it is paid by itself. */
function dueOf(bill: Order, others: Order[]): Markup {
  const more = html`<span class="table-due"><b class="figure">+ ${raw(amountText(sum(others.map(amountDue))))}</b></span>`;
  return html`<span class="table-due"><b class="figure">${raw(amountText(amountDue(bill)))}</b> <i>${tr('due')}</i></span>${raw(others.length > 0 && more)}`;
}

/** The same for those who hear it. */
function dueText(bill: Order, others: Order[]): string {
  const more = others.length ? ` + ${idr(sum(others.map(amountDue)))}` : '';
  return `${idr(amountDue(bill))} ${tr('due')}${more}`;
}

/** The guests have begun to pay, or the kitchen doesn't begin before they have. */
function waitsToPay({ paid_total, kitchen_payment_required }: Order): boolean {
  return Number(paid_total) > 0 || !!kitchen_payment_required;
}

/** Small tables have room for the digits only. */
function amountText(amount: number): Markup {
  return html`<i>Rp</i>${idr(amount).replace('Rp', '')}`;
}

function billLook({ id }: Order): string {
  return sameId(state.cashierTableOrder?.id, id) ? 'occupied selected' : 'occupied';
}

/** The areas of the floor. */
export function tableGroupRail({ tableGroups }: PosData): Markup {
  const button = (id: string, name: Markup) => {
    const chosen = String(state.cashierTableGroup) === id && html` class="active" aria-current="true"`;
    return html`<button type="button" data-pos-table-group="${id}"${raw(chosen)}>${raw(name)}</button>`;
  };
  const groups = tableGroups.map(({ id, name }) => button(String(id), html`<span data-no-translate>${name}</span>`));
  return html`<nav class="upright-tabs table-groups" aria-label="${tr('Tables')}">${raw([button('all', html`${tr('All')}`), ...groups])}</nav>`;
}

const HOUR = 60 * 60 * 1000;

/** When guests are expected at each table soon, or should have come by now; the first of them. */
function reservedTables({ reservations }: Pick<PosData, 'reservations'>, now = Date.now()): Map<number, Epoch> {
  const expected = new Map<number, Epoch>();
  for (const { status, reservation_time: time, table_id } of reservations ?? []) {
    if (status !== 'confirmed' || !table_id || time < now - HOUR || time > now + 3 * HOUR) continue;
    const table = Number(table_id);
    expected.set(table, Math.min(time, expected.get(table) ?? time));
  }
  return expected;
}
