/*
 * Draws the outlet's print rules from its profile and saves what is changed. A table of keys and
 * texts becomes the plain switches, while the language choices and the paper footer have rows of
 * their own, since they depend on each other or need a conversion. `bindProfileControls` serves
 * the shared controls; the footer has a separate listener because it is typed in centimetres and
 * stored in millimetres. The item name settings are loaded into an empty element once the panel is
 * on the screen.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { PrintRules } from '../../shared/records';
import { amountIn, decimalInput, writeAmount } from '../../shared/screen/fields';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { printFooterMm } from '../../shell/texts/print-footer';
import { loadCashierItemNameSettings } from './print-templates';
import { bindProfileControls, cashierSelect, cashierSwitch, saveFrom } from './profile-controls';
import { panelHead, settingRows } from './settings-card';
import type { SettingsTab, SettingsView } from './settings-tab';

/**
 * The key is tied to `PrintRules`, so a misspelt rule fails to compile instead of drawing a switch
 * for nothing.
 */
type Row = readonly [key: keyof PrintRules, title: string, description: string];

/**
 * Groups and rows appear on the screen in this order. The key decides what is stored; title and
 * description are only shown.
 */
const GROUPS: readonly [title: string, rows: readonly Row[]][] = [
  [
    'Lobby / cashier',
    [
      ['ticket_print_preview', 'Ticket Print Preview', 'Show previews for optional manually opened tickets.'],
      [
        'auto_customer_bill_after_checkout',
        'Auto print cashier receipt after checkout',
        'Print the paid close-bill receipt automatically after full payment.',
      ],
      [
        'auto_finance_bill_after_checkout',
        'Auto Print Finance Bill After Check Out',
        'Print a separate finance copy automatically after full payment.',
      ],
      [
        'auto_cashier_bill_after_place',
        'Auto print cashier bill when order is placed',
        'Print a cashier bill immediately after the order is saved, independently of the checker copy.',
      ],
      [
        'auto_order_bill_after_place',
        'Auto print bill before payment',
        'Print the unpaid bill when checkout opens. Checker mode also prints its separate checker after the order is placed.',
      ],
    ],
  ],
  [
    'Top Up',
    [
      [
        'print_two_topup_copies',
        'Print 2 copies of recharge tickets',
        'Print a customer and cashier copy for a completed member top-up.',
      ],
    ],
  ],
  [
    'Label',
    [
      [
        'auto_item_label_after_place',
        'Auto Print Item Label After Place',
        'Send configured item labels after an order is placed.',
      ],
    ],
  ],
  [
    'Kitchen',
    [
      [
        'auto_kitchen_ticket_after_approval',
        'Auto print approved orders to kitchen',
        'Print only kitchen-ready lines after placement, approval, or release from hold, using your station plans.',
      ],
      ['auto_void_bill', 'Automatically print void bill', 'Open a void ticket whenever a cashier cancels an order.'],
    ],
  ],
];

/**
 * 'profile' stands for no language of its own. It is also what `languageRows` selects when the
 * outlet has stored nothing yet.
 */
const LANGUAGES = [
  { value: 'profile', label: 'Use Print template language' },
  { value: 'id', label: 'Indonesian' },
  { value: 'en', label: 'English' },
  { value: 'zh-CN', label: 'Chinese · 中文' },
  { value: 'ko', label: 'Korean · 한국어' },
  { value: 'ja', label: 'Japanese · 日本語' },
];

/** What prints by itself, and how. */
export const printRulesTab: SettingsTab = {
  key: 'print-rules',
  label: 'Print settings',
  content(view) {
    const { profile, editable } = view;
    const row = ([key, title, description]: Row) => {
      const stored = profile.print_rules[key];
      // A rule that was never stored shows as off, except `auto_void_bill`, which is on until
      // something else is stored. With both missing, `ticket_print_preview` is drawn off and
      // `auto_void_bill` on; a stored false turns either off.
      const on = stored === true || (key === 'auto_void_bill' && stored === undefined);
      return cashierSwitch('print-rule', key, title, description, on, !editable);
    };
    return html`${raw(panelHead('Automatic printing', 'Print rules', 'Choose exactly which order events should print automatically.'))}
      ${raw(settingRows(languageRows(view), 'Print language'))}
      ${raw(settingRows([footerRow(view)], 'Paper footer'))}
      ${raw(GROUPS.map(([title, rows]) => settingRows(rows.map(row), title)))}
      <div id="cashier-item-name-settings"></div>`;
  },
  bind(panel, view) {
    // That switch also decides whether the second language can be chosen, which only a new drawing
    // shows.
    bindProfileControls(panel, view, setting => {
      // The languages of the copies have other names now.
      if (setting === 'print-rule.print_two_language_copies') void view.redraw();
    });
    // Not awaited, so the footer works at once, however long the item names take.
    void loadCashierItemNameSettings($('#cashier-item-name-settings', panel)!);
    bindFooter($<HTMLInputElement>('#cashier-paper-footer', panel)!, view);
  },
};

/**
 * With two copies off or never stored, the first choice is called "Receipt language" and the
 * second is out of use, though it still shows its stored language.
 */
function languageRows({ profile, editable }: SettingsView): Markup[] {
  const { print_two_language_copies: two, print_language_primary, print_language_secondary } = profile.print_rules;
  return [
    cashierSwitch(
      'print-rule',
      'print_two_language_copies',
      'Print 2 separate language copies',
      'Send Copy 1 and Copy 2 sequentially to the same assigned printer.',
      two === true,
      !editable,
    ),
    cashierSelect(
      'print-rule',
      'print_language_primary',
      {
        title: two ? 'Copy 1 language' : 'Receipt language',
        description: 'Select one language, or retain the existing Print template language.',
      },
      { value: print_language_primary ?? 'profile', choices: LANGUAGES, disabled: !editable },
    ),
    cashierSelect(
      'print-rule',
      'print_language_secondary',
      { title: 'Copy 2 language', description: 'Used only when separate language copies are enabled.' },
      { value: print_language_secondary ?? 'profile', choices: LANGUAGES, disabled: !editable || !two },
    ),
  ];
}

/**
 * Limits both the field's `max` and the value taken in `bindFooter`, since the attribute alone
 * doesn't stop somebody from typing more.
 */
const MOST_CM = 10;

/**
 * Millimetres become centimetres here: a footer of 40 mm shows as 4. `bindFooter` turns them back
 * and has to use the same factor.
 */
function footerRow({ profile, editable }: SettingsView): Markup {
  const title = tr('Blank space after every print');
  return html`<label class="switch-line"><span><strong>${title}</strong><small>${tr('Keeps cashier and kitchen content clear of the cutter. Default: 4 cm.')}</small></span>
    <span class="field short-number"><input id="cashier-paper-footer" ${raw(decimalInput(printFooterMm(profile) / 10, 'fraction'))} min="0" max="${MOST_CM}" aria-label="${title}"${!editable && ' disabled'}><span class="unit">cm</span></span></label>`;
}

function bindFooter(field: HTMLInputElement, view: SettingsView): void {
  // Listens to `change` and not to `input`, so a half-typed number is neither corrected nor saved.
  field.addEventListener('change', () => {
    const typed = Number(amountIn(field));
    // Holds the value between 0 and `MOST_CM`: 12 becomes 10, -1 becomes 0, and what can't be read
    // as a finite number becomes 0 too. The field is then rewritten, so a corrected value is seen
    // before it is saved.
    const cm = Math.min(MOST_CM, Math.max(0, Number.isFinite(typed) ? typed : 0));
    writeAmount(field, cm);
    // Whole millimetres are stored: 4 cm gives 40, and 2.54 cm gives 25.
    const paper_footer_mm = Math.round(cm * 10);
    void saveFrom(field, view, profile => {
      profile.print_rules.paper_footer_mm = paper_footer_mm;
    });
  });
}
