/*
 * Draws the side panel in which a new order is set up before its first item: channel, sales type,
 * place, guests and holding. What is chosen is read from state.cartMeta at the time of drawing, so
 * a change there shows only once the panel is drawn again. The channel steers the rest, since it
 * filters the sales types, picks the place field and takes part in deciding whether the order may
 * start. The guest number is read back from its input by startCashierSetupOrder when the cashier
 * goes on.
 */
import { Delete } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { CashierProfile, Channel, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { controlIcon } from '../../frame/control-icons';
import { setupSalesType } from '../../ticket/channel/order-setup';
import { posMultiMenuControls } from '../../ticket/channel/sales-type-lists';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { cashierUsesOrderCards } from '../../views/order-cards';

/**
 * The tabs appear in this order. The second entry is a name for controlIcon, the third an English
 * text for tr.
 */
const CHANNELS: [channel: Channel, icon: string, name: string][] = [
  ['dine_in', 'table', 'Dine In'],
  ['pickup', 'pickup', 'Take Away'],
  ['delivery', 'delivery', 'Delivery'],
];

/** How the next order is served: the choice that everything else on the floor follows. */
function channelTabs(): Markup {
  // Inside this callback icon is the name from the row and hides the imported icon function, so
  // controlIcon has to draw it.
  const tabs = CHANNELS.map(([channel, icon, name]) => {
    const chosen = state.cartMeta.channel === channel;
    return html`<button type="button" class="${chosen && 'active'}" data-order-channel="${channel}" aria-pressed="${String(chosen)}">${raw(controlIcon(icon))}${tr(name)}</button>`;
  });
  return html`<div class="tabs channel-tabs">${raw(tabs)}</div>`;
}

/** Whom a new order is for, before its first item. */
export function orderSetupPanel(data: PosData): Markup {
  const { channel, guest_count, hold_all_items } = state.cartMeta;
  // Only sales types of the chosen channel are offered; mayStart holds the selected type to the
  // same rule.
  const types = salesTypeRows(data).filter(row => row.channel === channel);
  // The guest input's id is how startCashierSetupOrder finds it, and its limits of 1 to 999 match
  // the range that function clamps to. Change them together.
  return html`<aside class="card floor-panel cashier-order-setup">
    ${raw(channelTabs())}
    <div class="floor-panel-scroll">
      <div class="setup-types">${raw(posMultiMenuControls(data, types))}</div>
      <div class="setup-place">
        ${raw(placeField(data))}
        <label class="labelled-field">
          <span>${tr('Person(s)')}</span>
          <span class="field">${raw(controlIcon('guests'))}<input id="cashier-guests" type="number" inputmode="numeric" min="1" max="999" step="1" required value="${guest_count}"></span>
        </label>
      </div>
      <button type="button" class="setup-switch" role="switch" aria-checked="${String(!!hold_all_items)}" data-pos-setup-toggle="hold_all_items">
        <span><strong>${tr('Hold all items')}</strong><small>${tr('Pause this cart locally. Resume it before placing or checking out.')}</small></span><i aria-hidden="true"></i>
      </button>
      ${raw(kitchenSwitch(data.cashierProfile ?? state.cashierProfile))}
      ${raw(channel === 'dine_in' && !!data.guestQrConfig?.enabled && guestQrLauncher())}
      ${raw(guestKeypad())}
    </div>
    <footer class="floor-panel-actions">
      <button type="button" class="button" data-pos-clear-table>${tr('Cancel')}</button>
      <button type="button" class="button primary" data-pos-start-order${raw(!mayStart(data) && html` disabled`)}>${tr('Add items')} <span aria-hidden="true">→</span></button>
    </footer>
  </aside>`;
}

/** Says whether the kitchen gets tickets. The outlet's print settings decide that. */
function kitchenSwitch(profile: CashierProfile | null): Markup {
  // Only an explicit false turns this off. A missing profile, missing rules or an unset value all
  // count as on.
  const isOn = profile?.print_rules?.auto_kitchen_ticket_after_approval !== false;
  const [name, title, text] = isOn
    ? [
        'Automatic kitchen printing is always on',
        'Kitchen ticket · Always on',
        'Prints automatically when you place an order. Paused carts are not printed.',
      ]
    : [
        'Automatic kitchen printing is off',
        'Kitchen ticket · Off',
        'Nothing prints for the kitchen. The print settings of the register change that.',
      ];
  // Disabled for good, as it only reports the setting; the accessible name therefore tells the
  // state in a full sentence.
  return html`<button type="button" class="setup-switch" role="switch" aria-checked="${String(isOn)}" disabled aria-label="${tr(name)}">
    <span><strong>${tr(title)}</strong><small>${tr(text)}</small></span><i aria-hidden="true"></i>
  </button>`;
}

/** Tables are chosen on the board; guests who take away may have a code instead. */
function placeField(data: PosData): Markup | null {
  const { channel, table_id, pickup_code } = state.cartMeta;
  if (channel === 'pickup') {
    return html`<label class="labelled-field">
      <span>${tr('Pickup code')}</span>
      <span class="field"><input id="cashier-pickup-code" maxlength="60" autocomplete="off" value="${pickup_code}" placeholder="${tr('Enter pickup code (optional)')}"></span>
    </label>`;
  }
  // Delivery has no table, and neither has dine-in when it works with order cards, so the field is
  // left out.
  if (channel !== 'dine_in' || cashierUsesOrderCards(data, channel)) return null;
  // A table_id that is empty or no longer among the tables finds no row, and the prompt to select
  // one is shown.
  const table = rowById(data.tables, table_id);
  const name = table ? html`<strong data-no-translate>${table.name}</strong>` : html`${tr('Select a dining table')}`;
  return html`<div class="labelled-field"><span>${tr('Table')}</span><output class="setup-table">${raw(name)}</output></div>`;
}

/**
 * Offered only for dine-in, and only while guestQrConfig is enabled in the data.
 */
function guestQrLauncher(): Markup {
  return html`<button type="button" class="setup-switch" data-open-temporary-guest-qr>
    ${raw(controlIcon('qris'))}
    <span><strong>Guest QR</strong><small>Unique dine-in link · never expires by default</small></span><b>Generate</b>
  </button>`;
}

function guestKeypad(): Markup {
  // Spreading the string gives one key per character, from 1 to 9 and then 0. The digit travels in
  // the data attribute as text.
  const keys = [...'1234567890'].map(
    digit => html`<button type="button" class="button" data-pos-guest-key="${digit}">${digit}</button>`,
  );
  return html`<div class="guest-keypad" role="group" aria-label="${tr('Person(s)')}">${raw(keys)}<button type="button" class="button" data-pos-guest-back aria-label="${tr('Backspace')}">${raw(icon(Delete))}</button></div>`;
}

function mayStart(data: PosData): boolean {
  const { channel, table_id } = state.cartMeta;
  const type = rowById(salesTypeRows(data), setupSalesType(data));
  // The selected type may still belong to another channel, for example a delivery type after a
  // switch to dine-in. That blocks the start, as does finding no type, whose channel is undefined.
  if (type?.channel !== channel) return false;
  // A table is required only for dine-in without order cards; pickup and delivery pass with
  // table_id empty.
  return !!table_id || channel !== 'dine_in' || cashierUsesOrderCards(data, channel);
}
