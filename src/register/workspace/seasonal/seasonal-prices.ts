/*
 * Builds the markup of the seasonal price screen from the register's data and the shared state.
 * The entry function settles which item and which window are in hand, then puts three parts side
 * by side: a form or a note that explains its absence, the list of items, and the timeline of the
 * chosen item. Buttons and the form carry data attributes and ids, and no handlers are attached
 * here. Drawing also stores the chosen item's id in the state. Which window holds now is judged by
 * the seasonalEpoch of the data, while the start proposed for a new window comes from the device's
 * clock.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { activeSeasonalWindow, seasonalWindowStatus } from '../../../shared/prices/seasonal-price';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Item, PosData, SeasonalPrice } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { moneyField, switchField, textField } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { dateTime, storeDateTimeInput } from '../../../shell/texts/store-time';

const FIVE_MINUTES = 300_000;
/**
 * In milliseconds, a fixed span of 168 hours.
 */
const WEEK = 7 * 86_400_000;

/**
 * Options and variants may be left out, and then count as none.
 */
type SeasonalData = Pick<PosData, 'items' | 'seasonalPrices' | 'seasonalEpoch'> &
  Partial<Pick<PosData, 'options' | 'variants'>>;

/** The outlet's seasonal items, the price windows of the chosen one, and the form for a window. */
export function cashierSeasonalPricing(data: SeasonalData): Markup {
  const items = data.items.filter(item => item.is_seasonal);
  // An id that is null, or whose item is no longer seasonal, falls back to the first item of the
  // list.
  const chosen = items.find(({ id }) => id === state.cashierSeasonalItemId) ?? items[0];
  if (!chosen) return nothingSeasonal();
  // Keeps the state in step with what is drawn, also after the fallback to the first item.
  state.cashierSeasonalItemId = chosen.id;
  // The filter makes a new array, so sorting it leaves the order of the caller's data alone.
  const windows = data.seasonalPrices
    .filter(({ item_id, delete_time }) => sameId(item_id, chosen.id) && !delete_time)
    .sort((one, other) => one.start_time - other.start_time);
  // Looked up among the chosen item's windows, so a remembered id of another item's window, or of
  // a deleted one, gives undefined and the form starts a new window.
  const edited = windows.find(({ id }) => id === state.cashierSeasonalPriceId);
  // The right that counts depends on the form: a role that may create but not update gets the form
  // for a new window, and the note instead of it while a window is selected.
  const mayWrite = can('seasonal_prices', edited ? 'update' : 'create');
  // The note about sizes goes before the one about the role, so an item with its own prices isn't
  // marked as view only, whatever the role may do.
  const isReadOnly = !mayWrite && !hasOwnPrices(chosen, data);
  return html`<div class="side-view seasonal-view${isReadOnly && ' view-only'}">
    ${raw(hasOwnPrices(chosen, data) ? sizesDecide(chosen) : mayWrite ? editor(chosen, edited) : readOnly())}
    ${raw(itemList(items, chosen, data))}
    ${raw(timeline(chosen, windows, data.seasonalEpoch))}
  </div>`;
}

function nothingSeasonal(): Markup {
  return html`<section class="empty">
    <span class="placeholder-sign" aria-hidden="true">◇</span>
    <strong>${tr('No seasonal items')}</strong>
    <p>${tr('Tick Seasonal in the item editor and this POS menu will appear automatically.')}</p>
  </section>`;
}

function itemList(items: Item[], chosen: Item, data: SeasonalData): Markup {
  const count = `${number(items.length)} ${tr(items.length === 1 ? 'item' : 'items')}`;
  return html`<section class="card side-board seasonal-items">
    <header>
      <p class="eyebrow">${tr('Outlet seasonal pricing')}</p>
      <h2>${tr('Seasonal items')} <span class="badge">${count}</span></h2>
      <p class="quiet">${tr('Active dated prices replace normal prices in POS and the online store.')}</p>
    </header>
    <div>${raw(items.map(item => itemCard(item, item === chosen, data)))}</div>
  </section>`;
}

function itemCard(item: Item, isChosen: boolean, { seasonalPrices, seasonalEpoch }: SeasonalData): Markup {
  // This list holds the windows of all items, deleted ones too, unlike the filtered list that the
  // timeline works with.
  const window = activeSeasonalWindow(item, seasonalPrices, seasonalEpoch);
  // Tested against null, so a member price of 0 is still shown.
  const member = item.member_price != null && ` · ${tr('Member')} ${idr(item.member_price)}`;
  const [price, meaning] = window ? [idr(window.price), 'active'] : [tr('Normal'), 'no active price'];
  return html`<button type="button" class="seasonal-item${isChosen && ' active'}" data-seasonal-item="${item.id}" aria-pressed="${String(isChosen)}">
    <span><strong data-no-translate>${item.name}</strong><small>${tr('Normal')} ${idr(item.sell_price)}${member}</small></span>
    <span class="figure${!!window && ' on'}"><b>${price}</b><small>${tr(meaning)}</small></span>
  </button>`;
}

/**
 * Takes windows that are already filtered and sorted, and draws them in that order. The price in
 * the header is the item's effective price, or its normal one when there is none, while the words
 * beside it depend on whether a window is active at the given time.
 */
function timeline(item: Item, windows: SeasonalPrice[], at: number): Markup {
  const now = activeSeasonalWindow(item, windows, at) ? 'Seasonal now' : 'Normal price';
  const none = html`<div class="empty"><strong>${tr('No price windows yet.')}</strong><p>${tr('The normal price is used until a dated window is saved.')}</p></div>`;
  return html`<section class="card side-board seasonal-timeline">
    <header>
      <div><p class="eyebrow">${tr('Price timeline')}</p><h2 data-no-translate>${item.name}</h2></div>
      <p><span class="quiet">${tr('Current selling price')}</span><b>${idr(item.effective_sell_price ?? item.sell_price)}</b><span class="quiet">${tr(now)}</span></p>
    </header>
    <div>${raw(windows.length ? windows.map(window => windowRow(window, at)) : none)}</div>
  </section>`;
}

/**
 * The keys are the statuses of seasonalWindowStatus; a new status needs an entry here, as it
 * becomes a class of the badge. Ended and inactive windows get no tone.
 */
const TONES = { active: 'good', scheduled: 'accent', ended: '', inactive: '' };

function windowRow(window: SeasonalPrice, at: number): Markup {
  const { id, price, member_price, start_time, end_time } = window;
  const [status, label] = seasonalWindowStatus(window, at);
  const action = (name: 'edit' | 'delete', text: string) =>
    html`<button type="button" class="button${name === 'delete' && ' plain danger'}" data-seasonal-${name}="${id}">${tr(text)}</button>`;
  // A row whose id isn't above zero, such as -4, can't be edited or deleted until it has been
  // synchronized. For the others, editing and deleting are separate rights, so a role may see one
  // button without the other.
  const actions =
    id > 0
      ? [
          can('seasonal_prices', 'update') && action('edit', 'Edit'),
          can('seasonal_prices', 'delete') && action('delete', 'Delete'),
        ]
      : html`<small class="quiet">${tr('Synchronize before editing')}</small>`;
  return html`<article class="seasonal-window${id === state.cashierSeasonalPriceId && ' active'}">
    <div>
      <p><span class="badge ${TONES[status]}">${tr(label)}</span> <b>${idr(price)}</b>${raw(member_price != null && html` <small>${tr('Member')} ${idr(member_price)}</small>`)}</p>
      <small data-no-translate><span>${dateTime(start_time)}</span> → <span>${dateTime(end_time)}</span></small>
    </div>
    ${raw(actions)}
  </article>`;
}

/**
 * Without an edited window the form is for a new one, with proposed times, the item's normal price
 * and the switch on. Otherwise the saved values fill it.
 */
function editor(item: Item, edited: SeasonalPrice | undefined): Markup {
  // Rounds up to the next step of five minutes: 10:02:30 gives 10:05, and 10:05:00 stays as it is.
  const start = edited?.start_time ?? Math.ceil(Date.now() / FIVE_MINUTES) * FIVE_MINUTES;
  const end = edited?.end_time ?? start + WEEK;
  // Fields show whole rupiah, so 900.25 appears as 900. A missing price has to stay null:
  // Number(null) is 0, and the blank member price would turn into a price of nothing.
  const whole = (price: number | null | undefined) => (price == null ? null : Math.round(Number(price)));
  // The input holds a local time without an offset, such as 2026-05-20T10:05, which is why the
  // form's header names the timezone.
  const time = (name: string, label: string, value: number) =>
    textField({ name, label: tr(label), value: storeDateTimeInput(value), required: true }, 'datetime-local');
  const price = moneyField({
    name: 'price',
    label: tr('Seasonal price'),
    value: whole(edited?.price ?? item.sell_price),
    required: true,
    hint: tr('This becomes the item base price during the window.'),
  });
  // Stays blank for a new window even if the item has a member price, since blank means that
  // members pay the seasonal price.
  const memberPrice = moneyField({
    name: 'member_price',
    label: `${tr('Seasonal member price')} · ${tr('Optional')}`,
    value: whole(edited?.member_price),
    placeholder: tr('Same as seasonal price'),
    hint: tr('Leave blank to use the seasonal price for members too.'),
  });
  const active = switchField({
    name: 'active',
    label: tr('Active window'),
    hint: tr('Inactive windows are saved but never change the price.'),
    on: !edited || !!edited.active,
  });
  // The submit button stands in the footer, outside the form, and reaches it through its form
  // attribute; the two must keep the same id.
  return html`<section class="card seasonal-editor">
    <header>
      <p class="eyebrow" data-no-translate>${item.name}</p>
      <h2>${tr(edited ? 'Edit price window' : 'New price window')}</h2>
      <p class="quiet">${tr('Times use')} <span data-no-translate>${currentStore()?.timezone || tr('the outlet timezone')}</span>.</p>
    </header>
    <form id="seasonal-price-form" class="form" novalidate data-window="${edited?.id}">
      <input type="hidden" name="item_id" value="${item.id}">
      ${raw(price)}${raw(memberPrice)}${raw(time('start_time', 'Starts', start))}${raw(time('end_time', 'Ends', end))}${raw(active)}
    </form>
    <footer>
      ${raw(edited && html`<button type="button" class="button" data-seasonal-cancel>${tr('Cancel edit')}</button>`)}
      <button type="submit" form="seasonal-price-form" class="button primary">${tr(edited ? 'Save changes' : 'Add price window')}</button>
    </footer>
  </section>`;
}

/** What is sold in sizes costs what they say, in every season. */
function hasOwnPrices({ id }: Item, { options = [], variants = [] }: SeasonalData): boolean {
  // One option of the item is enough, whereas a variant counts just when setsPrice holds for it.
  return [...options, ...variants.filter(setsPrice)].some(({ item_id }) => sameId(item_id, id));
}

function sizesDecide({ name }: Item): Markup {
  return html`<section class="card seasonal-editor"><header>
    <p class="eyebrow" data-no-translate>${name}</p>
    <h2>${tr('Price schedule')}</h2>
    <p class="quiet">${tr('Each size keeps its own price. Change the prices in the item editor, or add a promotion.')}</p>
  </header></section>`;
}

function readOnly(): Markup {
  return html`<section class="card seasonal-editor"><header>
    <p class="eyebrow">${tr('View only')}</p>
    <h2>${tr('Price schedule')}</h2>
    <p class="quiet">${tr('Your role can view seasonal prices but cannot change them.')}</p>
  </header></section>`;
}
