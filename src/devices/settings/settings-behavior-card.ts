/*
 * Builds the tab for the register's working habits and wires its controls. The content is one card
 * of rows: plain switches come from two lists, with the drawer's selects between them, while the
 * business mode, auto check out and full screen rows have builders of their own. The controls take
 * their state from the profile in the view and are closed when it is not editable, except the full
 * screen switch, which follows the page's state. Changes go through the shared profile controls,
 * and a change of business model or quick mode draws the tab again.
 */
import { Armchair, type IconNode, Motorbike, PackageCheck, ShoppingBag } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { CashierProfile, RegisterBehavior } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { page } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { bindProfileControls, cashierChoice, cashierSelect, cashierSwitch } from './profile-controls';
import { panelHead, settingRows } from './settings-card';
import type { SettingsTab } from './settings-tab';

/**
 * The key has to be a field of the behavior record, so a misspelt one fails to compile.
 */
type Row = readonly [key: keyof RegisterBehavior, title: string, description: string];

/**
 * Shown in this order above the drawer's selects. A further plain switch needs only a row here,
 * plus an entry in ON_WHEN_MISSING if it should count as on while unset.
 */
const BEFORE_DRAWER: readonly Row[] = [
  [
    'birthday_prompt_enabled',
    'Member birthday celebration',
    'Show confetti and remind the cashier to wish a member happy birthday when their order arrives.',
  ],
  [
    'delivery_payment_proof_enabled',
    'Delivery payment proof',
    'Allow optional delivery payment images. Images are automatically compressed to 200 KB.',
  ],
  [
    'open_new_order_after_checkout',
    'Open New Order After Check Out',
    'Return directly to a clean register after a completed checkout.',
  ],
  ['quick_order', 'Quick Order', 'Focus the item search immediately when a new order opens.'],
  ['priority_order_memo', 'Priority display order memo', 'Show order notes first when an order contains a memo.'],
  ['print_label', 'Print Label', 'Allow an item label to be selected while adding or editing an item.'],
  [
    'allow_negative_inventory',
    'Negative inventory sales',
    'Allow sold-out direct stock or ingredient stock to continue below zero.',
  ],
  [
    'open_cash_drawer_after_cash_payment',
    'Open drawer after successful payment',
    'Use a saved USB/Bluetooth drawer controller first, then fall back to the drawer port on the cashier printer.',
  ],
];

/**
 * Shown below the drawer's selects and built in the same way as the rows above them.
 */
const AFTER_DRAWER: readonly Row[] = [
  [
    'select_first_variant_by_default',
    'Select the first variant by default',
    'Preselect the first available item variant in the order dialog.',
  ],
  [
    'auto_lock',
    'Automatic screen lock',
    'Lock after five minutes without activity. The same employee unlocks with their four-digit PIN.',
  ],
];

/** These work until somebody says no. */
const ON_WHEN_MISSING: ReadonlySet<string> = new Set([
  'allow_negative_inventory',
  'open_cash_drawer_after_cash_payment',
]);

/**
 * The key completes the name of the setting: dine_in is stored under auto_checkout_modes.dine_in.
 */
const CHANNELS: readonly [key: string, label: string, shape: IconNode][] = [
  ['dine_in', 'Dine In', Armchair],
  ['takeaway', 'Take Away', ShoppingBag],
  ['delivery', 'Delivery', Motorbike],
  ['pickup', 'Pick Up', PackageCheck],
];

/** How the register moves from order to payment. */
export const behaviorTab: SettingsTab = {
  key: 'behavior',
  label: 'Cashier settings',
  content({ profile, editable }) {
    const { behavior } = profile;
    const row = ([key, title, description]: Row) => {
      // The two tests differ only for a missing value. An unset allow_negative_inventory is not
      // false and shows as on; an unset quick_order is not true and shows as off.
      const on = ON_WHEN_MISSING.has(key) ? behavior[key] !== false : behavior[key] === true;
      return cashierSwitch('behavior', key, title, description, on, !editable);
    };
    return html`${raw(panelHead('Register workflow', 'Cashier behavior', "Choose how this store's register moves from order to payment."))}
      ${raw(
        settingRows([
          fullScreen(),
          cashierBusinessModes(profile, editable),
          autoCheckout(behavior, editable),
          ...BEFORE_DRAWER.map(row),
          cashDrawerSettings(profile, editable),
          ...AFTER_DRAWER.map(row),
        ]),
      )}`;
  },
  bind(panel, view) {
    // The pattern looks for a part of the setting's name, so quick_modes.sold_out matches as well
    // as business_model. Other changes pass without a redraw from here.
    bindProfileControls(panel, view, setting => {
      // The register offers other tools now.
      if (/business_model|quick_modes/.test(setting)) void view.redraw();
    });
  },
};

/** Belongs to this device: nothing of it is saved. */
function fullScreen(): Markup {
  // Inside the Android app the switch hides the system's bars; elsewhere it uses the browser's own
  // full screen, which Esc leaves. The text has to fit the host.
  const text = androidPosHost()
    ? 'Hide both Android status and navigation bars. Swipe from an edge to reveal them temporarily; this device remembers the choice.'
    : 'Use the browser Fullscreen API for this POS session. Press Esc to leave full screen.';
  const label = tr('Immersive full screen');
  // Written out here instead of using cashierSwitch, because its state comes from the page and not
  // from a field of the profile.
  return html`<label class="switch-line"><span><strong>${label}</strong><small>${tr(text)}</small></span><input type="checkbox" role="switch" aria-label="${label}" data-pos-fullscreen-toggle${page.posFullscreenEnabled && ' checked'}></label>`;
}

const MODELS = [
  ['restaurant', 'Restaurant'],
  ['quick_service', 'Quick service'],
] as const;

/**
 * Sold out must stay first: cashierBusinessModes takes the first entry off and puts the kitchen's
 * mark right behind it.
 */
const QUICK_MODES = [
  ['sold_out', 'Sold out'],
  ['reservations', 'Reserve'],
  ['seasonal', 'Seasonal items'],
  ['bookkeeping', 'Bookkeeping'],
] as const;

function cashierBusinessModes({ behavior, print_rules }: CashierProfile, editable: boolean): Markup {
  // Radio buttons share one setting and differ by value. A profile without a business model, or
  // with one not listed, shows none of them chosen.
  const models = MODELS.map(([value, label]) =>
    cashierChoice('business_model', html`${tr(label)}`, {
      type: 'radio',
      value,
      checked: behavior.business_model === value,
      disabled: !editable,
    }),
  );
  // Each mode is a setting of its own, so several can be on together. A profile without
  // quick_modes shows them all off.
  const [soldOut, ...others] = QUICK_MODES.map(([key, label]) =>
    cashierChoice(`quick_modes.${key}`, html`${tr(label)}`, {
      type: 'checkbox',
      checked: behavior.quick_modes?.[key] === true,
      disabled: !editable,
    }),
  );
  // A missing rule counts as printing: with empty print_rules the value is undefined, which is not
  // false, and the mark reads as on.
  const prints = print_rules?.auto_kitchen_ticket_after_approval !== false;
  const hint = tr(
    prints
      ? 'Kitchen tickets print automatically for every order.'
      : 'Nothing prints for the kitchen. The print settings of the register change that.',
  );
  // Shows the state of a print rule among the modes but cannot be changed here. It stays disabled
  // even for those who may edit, and its hint says where the rule is set.
  const kitchen = html`<label class="choice" title="${hint}"><input type="checkbox"${raw(prints && html` checked`)} disabled aria-description="${hint}"><span>${tr(prints ? 'Kitchen Print · Always on' : 'Kitchen Print · Off')}</span></label>`;
  return html`<div class="choice-row" role="radiogroup" aria-label="${tr('Business model')}"><h3>${tr('Business model')}</h3>${raw(models)}</div>
    <div class="choice-row" role="group" aria-label="${tr('Quick mode')}"><h3>${tr('Quick mode')}</h3>${raw([soldOut, kitchen, ...others])}</div>`;
}

function autoCheckout({ auto_checkout_enabled, auto_checkout_modes }: RegisterBehavior, editable: boolean): Markup {
  const text =
    'After payment, complete selected order types automatically. Delivery orders remain open until the delivery is completed.';
  // The channel keys are plain strings here, hence the cast to read them. A channel that is
  // missing, or a profile without the whole record, shows as unchecked.
  const channels = CHANNELS.map(([key, label, shape]) =>
    cashierChoice(`auto_checkout_modes.${key}`, html`${raw(icon(shape))}${tr(label)}`, {
      type: 'checkbox',
      checked: (auto_checkout_modes as Record<string, boolean> | undefined)?.[key] === true,
      disabled: !editable,
    }),
  );
  // The channels depend on the right to edit, not on the switch above them, so they can be chosen
  // while auto check out is off.
  return html`${raw(cashierSwitch('behavior', 'auto_checkout_enabled', 'Auto Check Out', text, !!auto_checkout_enabled, !editable))}
    <div class="choice-row of-switch" role="group" aria-label="${tr('Auto Check Out')}">${raw(channels)}
      <p class="quiet">${tr('Paid orders count the same either way. A new order opens after check out only for the types chosen here.')}</p></div>`;
}

/**
 * The three selects pass the profile's value on as it is; no fallback is chosen here for one that
 * is missing. Pin and pulse are offered as numbers, the payment mode as text.
 */
function cashDrawerSettings({ behavior }: CashierProfile, editable: boolean): Markup {
  const rows = [
    cashierSelect(
      'behavior',
      'cash_drawer_payment_mode',
      { title: 'Automatically open drawer for' },
      {
        value: behavior.cash_drawer_payment_mode,
        disabled: !editable,
        choices: [
          { value: 'cash', label: 'Cash payments only' },
          { value: 'all', label: 'All payment methods' },
        ],
      },
    ),
    cashierSelect(
      'behavior',
      'cash_drawer_pin',
      { title: 'Cash drawer connector' },
      {
        value: behavior.cash_drawer_pin,
        disabled: !editable,
        choices: [
          { value: 2, label: 'Pin 2 (standard)' },
          { value: 5, label: 'Pin 5' },
        ],
      },
    ),
    cashierSelect(
      'behavior',
      'cash_drawer_pulse_ms',
      { title: 'Cash drawer pulse' },
      {
        value: behavior.cash_drawer_pulse_ms,
        disabled: !editable,
        choices: [
          { value: 50, label: '50 ms (standard)' },
          { value: 100, label: '100 ms' },
          { value: 200, label: '200 ms' },
        ],
      },
    ),
  ];
  // Joins the selects into one piece of markup, so that they take a single place in the list of
  // rows.
  return html`${raw(rows)}`;
}
