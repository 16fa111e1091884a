/*
 * Draws the form for an outlet's own deliveries (area, hours, minimum order and fees) and saves it
 * as one document. The rules are read from the server, turned into rows of fields by sheet, and
 * collected again from the page by rulesIn, so the form itself holds the state between drawing and
 * saving. Buttons add and remove rows or switch between fees by distance and by time, and after
 * each input or click a notice is worked out again from the same collected rules. The pickup point
 * comes from a separate editor that is mounted into the form.
 */
import { draw, html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { DeliveryRules } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { documentSaver } from '../../../shared/screen/document-saver';
import { amountIn, decimalInput, fieldIn, moneyText, switchField } from '../../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../../shared/screen/form-sheet';
import { holds } from '../../../shared/time/opening-hours';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { save } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';

type Mode = DeliveryRules['fee_mode'];
/**
 * The type of a single entry in one of the three rule lists.
 */
type Row<List extends 'opening_hours' | 'distance_fees' | 'time_fees'> = DeliveryRules[List][number];

/**
 * The messages in bindRows spell out 8 and 12 in words for the user, so limits and texts have to
 * change together.
 */
const MOST_HOURS = 8;
const MOST_FEES = 12;

/** How far, when and for how much an outlet delivers by itself. */
export async function renderDeliverySettings(force = false): Promise<void> {
  const isHere = notePage();
  const { storeId } = state;
  const readRules = async (isNew: boolean) => {
    // A forced read puts the current time in the address, which makes it differ from earlier ones,
    // so a cached reply to the plain address isn't taken for it.
    const query = new URLSearchParams({ store_id: String(storeId), _: isNew ? String(Date.now()) : '' });
    return (await api<ReplyTo<'GET /api/delivery-settings'>>(`/api/delivery-settings?${query}`)).data.rules;
  };
  const rules = await readRules(force);
  // Another page may have been opened while the rules were on their way.
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  const host = $('#main-content')!;
  draw(host, html`${raw(framework.classicHead('delivery-settings'))}${raw(sheet(rules, mayChange))}`);
  const form = $<HTMLFormElement>('form', host)!;
  const outlet = currentStore();
  // The outlet's attendance position serves as a proposal if no pickup point was saved. It goes
  // into the fields but reaches the server just when the form is saved.
  const attendance = globalThis.NalvoDeliveryLocationPolicy!.point(
    outlet?.attendance_latitude,
    outlet?.attendance_longitude,
  );
  const point = rules.pickup_location ?? attendance;
  const isProposed = !rules.pickup_location;
  // The editor adds its fields to the form drawn above, and its collect supplies the one part of
  // the rules that rulesIn leaves out.
  const origin = globalThis.NalvoDeliveryOriginEditor!.mount(form, { point, isProposed, editable: mayChange, tr });
  bindModes(form);
  bindRows(form);
  // Has to come after bindRows. Both listen for clicks on the form, and listeners on one element
  // run in the order they were added, so the notice counts the rows after one was added or
  // removed.
  tellOfGaps(form);
  bindFormSheet(
    services,
    form,
    mayChange,
    documentSaver(form, {
      stored: rules,
      read: () => ({ ...origin.collect(), ...rulesIn(form) }),
      readNow: () => readRules(true),
      together: [
        ['start', 'end'],
        ['latitude', 'longitude'],
      ],
      // A save that fails throws here, so the sheet is neither marked as saved nor drawn again and
      // the input stays. After a success the page is read afresh with force on.
      async write(rules) {
        const fields: SentTo<'PUT /api/delivery-settings'> = { store_id: storeId, rules };
        await save('/api/delivery-settings', { method: 'PUT', fields, done: tr('Delivery settings saved.') });
        sheetIsSaved(form);
        await framework.renderClassic(true);
      },
    }),
    // What is wrong may stand in the panel of the other way to charge.
    field => {
      // Fields outside the two fee panels have no such ancestor and leave the mode alone.
      const panel = field.closest<HTMLElement>('[data-fee-panel]');
      if (panel) showMode(form, panel.dataset['feePanel'] as Mode);
    },
  );
}

/**
 * Without the right to change, the buttons for adding rows are left out here; the remove buttons
 * belong to the rows themselves.
 */
function sheet(rules: DeliveryRules, mayChange: boolean): Markup {
  const add = (list: string, label: string) =>
    html`<button type="button" class="button with-sign" data-add-row="${list}">${raw(framework.signed('＋', tr(label)))}</button>`;
  const mode = (key: Mode, label: string) =>
    html`<button type="button" data-fee-mode="${key}" aria-pressed="${String(rules.fee_mode === key)}" class="${rules.fee_mode === key && 'active'}">${tr(label)}</button>`;
  // Both panels are drawn and one is hidden. The rows of the hidden one are still read by rulesIn,
  // so changing the way to charge and back loses no fees.
  const panel = (key: Mode, heads: readonly string[], rows: Markup, more: Markup) =>
    html`<div data-fee-panel="${key}"${rules.fee_mode !== key && ' hidden'}>
      <p class="rule-heads quiet">${raw(heads.map(head => html`<span>${tr(head)}</span>`))}</p>${raw(rows)}${raw(mayChange && more)}</div>`;
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">
      ${raw(switchField({ name: 'active', label: tr('Active Online Delivery'), hint: tr('Allow customers to place delivery orders from the online outlet.'), on: rules.active }))}
    </section>
    <section class="settings-part">
      <div class="part-head"><div><h2>${tr('Opening hours')}</h2><p class="quiet">${tr('Add every period when online delivery is available. Overnight ranges are supported.')}</p></div>${raw(mayChange && add('opening_hours', 'Add hours'))}</div>
      <div data-rows="opening_hours">${raw(rules.opening_hours.map(deliveryHoursRow))}</div>
      <p class="quiet" data-always>${tr('Without periods here, the outlet delivers whenever it is open.')}</p>
    </section>
    <section class="settings-part">
      <div><h2>${tr('Service area and hours')}</h2><p class="quiet">${tr('Configure when this outlet delivers and the order requirements customers must meet.')}</p></div>
      <div class="settings-grid">
        ${raw(measure('area_km', 'Delivery area', 'Maximum customer distance from this outlet.', kilometres('area_km', rules.area_km)))}
        ${raw(measure('minimum_order_amount', 'Minimum Delivery Amount', 'Required item subtotal before tax, fees, and tips.', rupiah('minimum_order_amount', rules.minimum_order_amount)))}
      </div>
    </section>
    <section class="settings-part">
      <div class="part-head"><div><h2>${tr('Delivery Fee')}</h2><p class="quiet">${tr('Charge by customer distance or by the order time.')}</p></div>
        <div class="tabs" role="group" aria-label="${tr('Delivery fee method')}">${raw(mode('time', 'Time'))}${raw(mode('distance', 'Set Distance'))}</div></div>
      <input type="hidden" name="fee_mode" value="${rules.fee_mode}">
      ${raw(panel('distance', ['Delivery Distance', 'Fee'], html`<div data-rows="distance_fees">${raw(rules.distance_fees.map(deliveryDistanceRow))}</div>`, add('distance_fees', 'Add distance fee')))}
      ${raw(panel('time', ['Time range', 'Fee'], html`<div data-rows="time_fees">${raw(rules.time_fees.map(deliveryTimeRow))}</div>`, add('time_fees', 'Add time fee')))}
      <p class="note warn" role="status" data-free hidden></p>
    </section>
    <footer><p class="quiet">${tr('Changes apply to this outlet’s online ordering immediately after saving.')}</p><button type="submit" class="button primary">${tr('Save delivery settings')}</button></footer>
  </form>`;
}

function measure(name: string, label: string, about: string, control: Markup): Markup {
  return html`<label class="labelled-field"><span class="required" id="${name}-label">${tr(label)}</span>${raw(control)}<small>${tr(about)}</small></label>`;
}

/**
 * Serves the delivery area as well as each distance rule, so both share the range from 0.1 to 100
 * in steps of 0.1.
 */
function kilometres(name: string, value: number, label = 'Up to distance'): Markup {
  return html`<span class="field percent"><input ${raw(decimalInput(value, 'fraction'))} name="${name}" min="0.1" max="100" step="0.1" required aria-label="${tr(label)}"><span class="unit">KM</span></span>`;
}

/**
 * The input is of type text because it shows a formatted amount. Its data-number attribute is what
 * makes rulesIn read it through amountIn instead of taking the formatted text.
 */
function rupiah(name: string, value: number, label = 'Delivery fee'): Markup {
  return html`<span class="field money"><span class="unit">Rp</span><input type="text" inputmode="numeric" autocomplete="off" name="${name}" data-number="money" data-stored="${value}" value="${moneyText(value)}" required aria-label="${tr(label)}"></span>`;
}

/**
 * The id travels in data-rule and comes back through rulesIn, so a stored rule keeps its id over a
 * save; a new row gets one made from the prefix.
 */
function row(id: string | undefined, prefix: string, content: Markup, remove: string): Markup {
  return html`<div class="rule-row" data-rule="${id ?? framework.deliveryRowId(prefix)}">${raw(content)}<button type="button" class="button icon-only" data-remove-row aria-label="${tr(remove)}">×</button></div>`;
}

function hours({ start, end }: { start: string; end: string }): Markup {
  const time = (name: string, value: string, label: string) =>
    html`<span class="field"><input type="time" name="${name}" value="${value}" required aria-label="${tr(label)}"></span>`;
  return html`<span class="rule-hours">${raw(time('start', start, 'Start time'))} ${tr('to')} ${raw(time('end', end, 'End time'))}</span>`;
}

/**
 * Called with a stored range it shows that, called with nothing it gives a new row from 09:00 to
 * 21:00. It is handed straight to map, so a second parameter would receive the index.
 */
function deliveryHoursRow(range: Partial<Row<'opening_hours'>> = {}): Markup {
  const { id, start = '09:00', end = '21:00' } = range;
  return row(id, 'hours', hours({ start, end }), 'Remove opening hours');
}

/**
 * A bare call would give 3 KM at no fee, though bindRows passes a distance of its own.
 */
function deliveryDistanceRow(rule: Partial<Row<'distance_fees'>> = {}): Markup {
  const { id, max_km = 3, fee = 0 } = rule;
  return row(
    id,
    'distance',
    html`${raw(kilometres('max_km', max_km))}${raw(rupiah('fee', fee))}`,
    'Remove delivery fee',
  );
}

function deliveryTimeRow(rule: Partial<Row<'time_fees'>> = {}): Markup {
  const { id, start = '00:00', end = '00:00', fee = 0 } = rule;
  return row(id, 'time', html`${raw(hours({ start, end }))}${raw(rupiah('fee', fee))}`, 'Remove delivery fee');
}

/**
 * The hidden fee_mode field carries the choice to rulesIn; tabs and panels merely follow it.
 * Setting it from code fires no input event, but a click on a tab goes on to the form, where the
 * notice is worked out with the new mode.
 */
function showMode(form: HTMLFormElement, mode: Mode): void {
  fieldIn(form, 'fee_mode').value = mode;
  for (const button of $$('[data-fee-mode]', form)) {
    const isOpen = button.dataset['feeMode'] === mode;
    button.classList.toggle('active', isOpen);
    button.setAttribute('aria-pressed', String(isOpen));
  }
  for (const panel of $$('[data-fee-panel]', form)) panel.hidden = panel.dataset['feePanel'] !== mode;
}

function bindModes(form: HTMLFormElement): void {
  for (const button of $$('[data-fee-mode]', form))
    button.addEventListener('click', () => showMode(form, button.dataset['feeMode'] as Mode));
}

/**
 * One listener on the form handles adding and removing, so rows appended later need no wiring.
 */
function bindRows(form: HTMLFormElement): void {
  const newRow = (list: string): Markup => {
    if (list === 'opening_hours') return deliveryHoursRow();
    if (list === 'time_fees') return deliveryTimeRow();
    // A new distance starts at the delivery area: with an area of 7.5 the row says 7.5. An area
    // that reads as 0 or as no number gives 3 instead.
    return deliveryDistanceRow({ max_km: Number(amountIn(fieldIn(form, 'area_km'))) || 3 });
  };
  form.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-add-row], [data-remove-row]');
    if (!button) return;
    const list = button.dataset['addRow'];
    // An add button names its list, whereas a remove button finds the list it stands in. The
    // container holds nothing but rows, so its children can be counted as rules.
    const rows = list ? $(`[data-rows="${list}"]`, form)! : button.closest<HTMLElement>('[data-rows]')!;
    const count = rows.children.length;
    if (!list) {
      // A list with one row keeps it. A list that came empty stays empty until a row is added.
      if (count <= 1) toast(tr('Keep at least one rule.'), 'error');
      else button.closest('.rule-row')!.remove();
    } else if (list === 'opening_hours' && count >= MOST_HOURS) {
      // Opening hours stop here at 8 and so don't reach the limit of 12 below, which in effect is
      // for the two fee lists.
      toast(tr('A maximum of 8 opening-hour ranges is allowed.'), 'error');
    } else if (count >= MOST_FEES) {
      toast(tr('A maximum of 12 delivery fee rules is allowed.'), 'error');
    } else {
      rows.append(nodesOf(newRow(list)));
    }
  });
}

/** Where no fee was set, a delivery costs nothing: whoever widens the area is told before that costs something. */
function tellOfGaps(form: HTMLFormElement): void {
  const [note, always] = [$('[data-free]', form)!, $('[data-always]', form)!];
  const follow = () => {
    const rules = rulesIn(form);
    always.hidden = rules.opening_hours.length > 0;
    note.textContent = whatIsFree(rules);
    note.hidden = !note.textContent;
  };
  // Input covers typing; click covers tabs and row buttons, which change the rules without an
  // input event.
  for (const change of ['input', 'click']) form.addEventListener(change, follow);
  follow();
}

/**
 * Returns one sentence about deliveries that would cost nothing, or an empty text, which hides the
 * notice. Just the fees of the chosen mode count.
 */
function whatIsFree(rules: ReturnType<typeof rulesIn>): string {
  const { fee_mode, area_km, opening_hours, distance_fees, time_fees } = rules;
  // With no fee rule at all in this mode, the notice gives the fee as zero and the checks below
  // are skipped.
  if (!(fee_mode === 'distance' ? distance_fees : time_fees).length) return `${tr('Delivery fee')}: ${idr(0)}`;
  if (fee_mode === 'distance') {
    // With distances of 3 and 5 and an area of 8, the farthest is 5 and the notice says that
    // beyond 5 KM delivery is free. With an area of 5 nothing is left uncovered and the text is
    // empty.
    const farthest = Math.max(0, ...distance_fees.map(({ max_km }) => max_km));
    return farthest < area_km ? tr('Beyond {x} KM, delivery is free.').replace('{x}', number(farthest)) : '';
  }
  // A gap begins where a fee ends, or the deliveries do; without deliveries there is none.
  const clocks = [...time_fees.map(({ end }) => end), ...opening_hours.map(({ start }) => start)];
  // An empty list of opening hours sets no limit, so then the fees alone decide.
  const isGap = (clock: string) => (!opening_hours.length || holds(opening_hours, clock)) && !holds(time_fees, clock);
  // The clock is put into a date-and-time text for holds; the zero date merely fills the place.
  return clocks.some(time => isGap(`0000-00-00T${time}`)) ? tr('At other hours, delivery is free.') : '';
}

/**
 * Reads what the fields say at this moment, half-typed values included, since it runs on each
 * input as well as for saving.
 */
function rulesIn(form: HTMLFormElement): Omit<DeliveryRules, 'pickup_location'> {
  // Gives one object per row, in the order on the page: the id from the row plus whatever the
  // given read function picks.
  const rowsOf = <Rule>(list: string, read: (value: (name: string) => string) => object) =>
    $$(`[data-rows="${list}"] .rule-row`, form).map(element => {
      const value = (name: string) => {
        // The search stays inside the row, because names such as start and fee repeat in each one.
        const field = $<HTMLInputElement>(`[name="${name}"]`, element)!;
        return field.dataset['number'] ? amountIn(field) : field.value;
      };
      return { id: element.dataset['rule']!, ...read(value) } as Rule;
    });
  return {
    active: fieldIn(form, 'active').checked,
    area_km: Number(amountIn(fieldIn(form, 'area_km'))),
    minimum_order_amount: Number(amountIn(fieldIn(form, 'minimum_order_amount'))),
    fee_mode: fieldIn(form, 'fee_mode').value as Mode,
    opening_hours: rowsOf('opening_hours', value => ({ start: value('start'), end: value('end') })),
    distance_fees: rowsOf('distance_fees', value => ({ max_km: Number(value('max_km')), fee: Number(value('fee')) })),
    time_fees: rowsOf('time_fees', value => ({
      start: value('start'),
      end: value('end'),
      fee: Number(value('fee')),
    })),
  };
}
