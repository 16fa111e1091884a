/*
 * Turns the split model and its context into the HTML of the split screen. A form holds the
 * channel tabs, the lines with their quantities, the member prices and the buttons; next to it
 * come table tiles for dine-in, or a heading with delivery fields where needed. The functions read
 * the model and leave it unchanged, so a changed model has to be rendered again to show. Controls
 * carry data-split attributes, many with the id of their line, table or floor, by which they can
 * be told apart.
 */
import { Armchair, ChevronDown, Motorbike, Plus, ShoppingBag, UsersRound } from 'lucide';
import { lineDetails } from '../../../shared/catalog/item-names';
import { tablesOf } from '../../../shared/order-tables';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { isMeasured, quantityKind } from '../../../shared/prices/sale-units';
import { quantity } from '../../../shared/quantity';
import type { Channel, OrderLine, SplitDelivery, Table } from '../../../shared/records';
import { decimalInput } from '../../../shared/screen/fields';
import { cashierTableShape } from '../../../shared/table-shape';
import { nameText } from '../../../shared/texts/given-names';
import { quantityStep } from './quantities';
import { CHANNELS, isEnabled, type SplitContext, type SplitModel, tableAvailability } from './split-model';
import { DELIVERY_LENGTHS } from './split-request';

/**
 * Labels are kept untranslated and go through the translator where they are shown.
 */
const CHANNEL_SIGNS: Record<Channel, { label: string; shape: Markup }> = {
  dine_in: { label: 'Dine In', shape: icon(Armchair) },
  pickup: { label: 'Take Away', shape: icon(ShoppingBag) },
  delivery: { label: 'Delivery', shape: icon(Motorbike) },
};

/** The whole split screen, as the model stands. */
export function markup(model: SplitModel, context: SplitContext): Markup {
  // Without a translator the texts appear as written here.
  const tr = context.tr ?? (text => text);
  // One flag decides three things together: the extra class, tiles or delivery fields, and the
  // floor buttons.
  const atTables = model.channel === 'dine_in';
  return html`<section class="split-screen${atTables && ' with-floors'}" role="dialog" aria-modal="true" aria-label="${tr('Split')}">
    <form class="split-ticket" novalidate>
      <header>
        <h2>${tr('Split')}</h2>
        <button type="button" class="modal-close" data-split-close aria-label="${tr('Close')}">×</button>
      </header>
      <div class="tabs channel-tabs">${raw(CHANNELS.map(channel => channelButton(channel, model, tr)))}</div>
      ${raw(salesTypeChoice(model, tr))}
      <p class="split-where"><span>${tr('Destination')}</span><strong>${raw(destination(model, context, tr))}</strong></p>
      ${raw(lineList(model, context, tr))}
      ${raw(pricingChoices(model, context, tr))}
      ${raw(shrinkingOffers(model, tr))}
      <p class="checkout-alert" data-split-error role="alert" hidden></p>
      <footer>
        <button type="button" class="button" data-split-cancel>${tr('Cancel')}</button>
        <button type="submit" class="button primary"${raw(cannotSplit(model, context) && html` disabled`)}>${tr('Confirm')}</button>
      </footer>
    </form>
    <div class="checkout-split-service">${raw(atTables ? tableTiles(model, context, tr) : elsewhere(model, tr))}</div>
    ${raw(atTables && floorButtons(model, context, tr))}
  </section>`;
}

type Translate = (text: string) => string;

function cannotSplit({ lines, types }: SplitModel, { canSplit }: SplitContext): boolean {
  // A missing canSplit allows the split; an explicit false is needed to forbid it. The selection
  // isn't looked at, so Confirm stays enabled with nothing ticked.
  return canSplit === false || !lines.length || !types.length;
}

function channelButton(channel: Channel, model: SplitModel, tr: Translate): Markup {
  const { label, shape } = CHANNEL_SIGNS[channel];
  // A channel without a usable sales type keeps its tab, but disabled.
  const offered = model.types.some(type => type.channel === channel);
  return html`<button type="button" class="${channel === model.channel && 'active'}" data-split-channel="${channel}"
    aria-pressed="${String(channel === model.channel)}"${raw(!offered && html` disabled`)}>${raw(shape)}${tr(label)}</button>`;
}

function salesTypeChoice({ types, channel, salesTypeId }: SplitModel, tr: Translate): Markup | null {
  const offered = types.filter(type => type.channel === channel);
  // With fewer than two sales types there is nothing to choose, so the field is left out.
  if (offered.length < 2) return null;
  const options = offered.map(({ id, name }) => option(id, nameText(name, tr), Number(id) === salesTypeId));
  return html`<label class="labelled-field"><span>${tr('Sales channel')}</span>
    <span class="field"><select data-split-sales-type data-no-translate>${raw(options)}</select></span></label>`;
}

function option(value: number | string, name: string, selected: boolean): Markup {
  return html`<option value="${value}"${raw(selected && html` selected`)}>${name}</option>`;
}

function destination({ channel, tableId }: SplitModel, { tables }: SplitContext, tr: Translate): Markup {
  if (channel !== 'dine_in') return html`${tr(CHANNEL_SIGNS[channel].label)}`;
  // A tableId of null equals no table's number, which leads to the text for a bill without a
  // table.
  const table = tables.find(({ id }) => Number(id) === tableId);
  return table ? html`<span data-no-translate>${table.name}</span>` : html`${tr('Separate bill · no table')}`;
}

// The lines

function lineList(model: SplitModel, context: SplitContext, tr: Translate): Markup {
  const { number = plainNumber } = context;
  const { lines, selected, quantities } = model;
  // This adds up amounts, not lines: a line of 2 and one of 1.5 show 3.5. Each selected id needs
  // an entry in quantities, or the sum turns into NaN.
  const moved = quantity([...selected].reduce((total, id) => total + quantities.get(id)!, 0));
  // The length is tested because an empty list would otherwise count as fully selected, 0 being
  // equal to 0.
  const all = lines.length > 0 && selected.size === lines.length;
  const rows = lines.map(line => lineRow(line, model, context, tr));
  return html`<div class="split-count">
      <span aria-live="polite"><strong>${number(moved)}</strong> ${tr('items selected')}</span>
      <label class="tick"><input type="checkbox" data-split-all${raw(all && html` checked`)}><span>${tr('Select All')}</span></label>
    </div>
    <ul class="split-lines">
      ${raw(rows.length ? rows : html`<li class="empty quiet">${tr('No items available to split.')}</li>`)}
    </ul>`;
}

function lineRow(
  line: OrderLine,
  model: SplitModel,
  { number = plainNumber, lineName }: SplitContext,
  tr: Translate,
): Markup {
  const id = Number(line.id);
  const name = line.item_name || (line as { name?: string }).name || '';
  const chosen = model.selected.has(id);
  // A quantity is kept for unticked lines too. It starts as the whole line, so ticking a line
  // without touching its stepper moves all of it.
  const moved = model.quantities.get(id)!;
  // For a timed session the step is the whole quantity, so minus and plus are both disabled and
  // the session moves in one piece.
  const [step, whole] = [quantityStep(line), Number(line.quantity)];
  // Pieces need no measure beside the stepper, as the quantity already says it.
  const unit = line.sale_unit && line.sale_unit !== 'pcs' ? line.sale_unit : null;
  // The measure is the moved quantity times what one sale unit holds: 2 of 250 g show 500 g. A
  // missing amount counts as 1.
  const measure =
    !!unit &&
    html`<small class="split-measure">${number(quantity(moved * Number(line.sale_unit_amount ?? 1)))} ${unit}</small>`;
  // The buttons stop at the ends of the range. With 3 pieces and a step of 1, minus is disabled at
  // 1 and plus at 3. To move nothing of a line, the cashier unticks it.
  return html`<li class="${chosen && 'chosen'}">
    <label class="tick">
      <input type="checkbox" data-split-line="${id}"${raw(chosen && html` checked`)}>
      <span data-no-translate>${raw(lineName?.(line) ?? html`<strong>${name}</strong>`)}<small>${lineDetails(line)}</small></span>
    </label>
    <span class="figure">${number(whole)}</span>
    <span class="stepper">
      <button type="button" data-no-translate data-split-minus="${id}" aria-label="${tr('Decrease quantity')} ${name}"${raw(moved <= step && html` disabled`)}>−</button>
      <input ${raw(decimalInput(moved, quantityKind(line.sale_unit), { keyboard: isMeasured(line) ? 'decimal' : 'none' }))} data-no-translate data-split-quantity="${id}" min="${step}" max="${whole}"
        aria-label="${tr('Quantity to split')}: ${name}"${raw(!!line.timed_session && html` disabled`)}>
      <button type="button" data-no-translate data-split-plus="${id}" aria-label="${tr('Increase quantity')} ${name}"${raw(moved >= whole && html` disabled`)}>+</button>
      ${raw(measure)}
    </span>
  </li>`;
}

function plainNumber(value: number): string {
  return String(quantity(value));
}

/** An offer may ask for more than a part of the bill has. */
function shrinkingOffers({ order }: SplitModel, tr: Translate): Markup[] {
  // Each offer on the bill gets a note of its own; a bill without offers gets none.
  return (order.promotions ?? []).map(
    ({ name }) => html`<p class="note"><strong data-no-translate>${name}</strong><br>
      ${tr('This offer counts for each bill by itself: after the split it may take off less, or nothing.')}</p>`,
  );
}

// Whose prices

function pricingChoices(model: SplitModel, context: SplitContext, tr: Translate): Markup | null {
  const members = pricingMembers(context);
  // Without a known member both bills could have the normal price alone, so the section is left
  // out.
  if (!members.length) return null;
  const choice = (bill: 'source' | 'separated', label: string, chosen: number | null) => {
    // The empty value stands for the normal price and is selected while no member is chosen.
    const options = members.map(({ id, name }) => option(id, name || tr('Member'), id === chosen));
    return html`<label class="labelled-field"><span>${tr(label)}</span>
      <span class="field"><select data-split-member="${bill}" data-no-translate>${raw(option('', tr('Normal price'), !chosen))}${raw(options)}</select></span></label>`;
  };
  return html`<details class="split-pricing">
    <summary>${tr('Bill pricing')}${raw(icon(ChevronDown))}</summary>
    ${raw(choice('source', 'Original bill pricing', model.sourceMemberId))}
    ${raw(choice('separated', 'Separate bill pricing', model.separatedMemberId))}
  </details>`;
}

function pricingMembers({ order, pricingMembers }: SplitContext): { id: number; name?: string | undefined }[] {
  // The order's own member comes before the guests, so the name on the order wins if a guest has
  // the same member id.
  const guests = [order, ...(order.guests ?? [])].map(guest => ({
    id: Number(guest.member_id),
    name: guest.member_name || (guest as { name?: string }).name,
  }));
  const known = new Map<number, { id: number; name?: string | undefined }>();
  // A given list replaces the guests altogether, even when it is empty. Missing ids become NaN or
  // 0 and fail the comparison, and a repeated id keeps its first name.
  for (const { id, name } of pricingMembers ?? guests)
    if (Number(id) > 0 && !known.has(Number(id))) known.set(Number(id), { id: Number(id), name });
  return [...known.values()];
}

// Where the new bill goes

function tableTiles(model: SplitModel, context: SplitContext, tr: Translate): Markup {
  // Disabled tables are hidden, while occupied ones stay visible as tiles that can't be pressed.
  const shown = context.tables.filter(
    table => isEnabled(table) && (model.floor === 'all' || model.floor === floorOf(table)),
  );
  return html`<h2>${tr('Table')}</h2>
    <div class="split-tables">
      <button type="button" class="split-table" data-split-table="" aria-pressed="${String(!model.tableId)}">
        <strong>${tr('Separate bill')}</strong><small>${tr('No table')}</small>
      </button>
      ${raw(shown.map(table => tableTile(table, model, context, tr)))}
    </div>`;
}

function floorOf(table: Table & { group_id?: number | null }): string {
  // A table in no group yields the text "undefined" or "null", which doesn't equal a numeric floor
  // id, so it shows up under "all".
  return String(table.table_group_id ?? table.group_id);
}

function tableTile(table: Table, model: SplitModel, context: SplitContext, tr: Translate): Markup {
  const id = Number(table.id);
  // The bill's own table also counts as free, so the icon and the text below must ask for own
  // first; otherwise it would read as merely available.
  const own = tablesOf(model.order).includes(id);
  const free = tableAvailability(context, table);
  // A capacity of 0 or none shows no seats.
  const people = !!table.capacity && html`<span class="split-seats">${raw(icon(UsersRound))}${table.capacity}</span>`;
  return html`<button type="button" class="split-table ${cashierTableShape(table)}" data-split-table="${id}"
    aria-pressed="${String(id === model.tableId)}"${raw(!free && html` disabled`)}>
    ${raw((own || free) && icon(own ? Armchair : Plus))}
    <strong data-no-translate>${table.name}</strong>
    <small>${tr(own ? 'Same table · separate bill' : free ? 'Available' : 'Occupied')}</small>
    ${raw(people)}
  </button>`;
}

function floorButtons({ floor }: SplitModel, { floors = [] }: SplitContext, tr: Translate): Markup {
  const button = (id: string, label: Markup) =>
    html`<button type="button" class="${id === floor && 'active'}" data-split-floor="${id}">${raw(label)}</button>`;
  // Ids become strings because the model keeps the floor as one, next to the special value "all".
  const groups = floors
    .filter(isEnabled)
    .map(({ id, name }) => button(String(id), html`<span data-no-translate>${name}</span>`));
  return html`<nav class="upright-tabs split-floors">${raw(button('all', html`${tr('All')}`))}${raw(groups)}</nav>`;
}

/**
 * The fields appear on the screen in the order of these keys.
 */
const DELIVERY_LABELS: Record<keyof SplitDelivery, string> = {
  customer_name: 'Recipient name',
  customer_phone: 'Phone',
  address: 'Address',
  province: 'Province',
  city: 'City / regency',
};
/**
 * The form is marked novalidate, so the browser doesn't hold back a submit when one of these is
 * empty.
 */
const REQUIRED = ['customer_name', 'address'];

function elsewhere({ channel, delivery }: SplitModel, tr: Translate): Markup {
  const field = ([name, label]: [string, string]) => {
    // The lengths come from the module that builds the request, so the input has the same limits
    // as defined there.
    const length = DELIVERY_LENGTHS[name as keyof SplitDelivery];
    const value = delivery[name as keyof SplitDelivery];
    return html`<label class="labelled-field"><span>${tr(label)}</span><span class="field"><input type="text"
      data-split-delivery="${name}" maxlength="${length}" value="${value}"${raw(REQUIRED.includes(name) && html` required`)}></span></label>`;
  };
  // Take-away needs no further details and shows just the heading and the sentence.
  const fields = channel === 'delivery' && Object.entries(DELIVERY_LABELS).map(field);
  // The model can take over the order's channel when no sales type fits; one without a sign here
  // gets the general heading.
  return html`<h2>${tr(CHANNEL_SIGNS[channel]?.label ?? 'Destination')}</h2>
    <p class="quiet">${tr('Move selected quantities to a separate unpaid bill.')}</p>
    ${raw(fields && html`<div class="split-delivery">${raw(fields)}</div>`)}`;
}
