/*
 * Draws the settings panel for printers: the devices with their buttons, tabs for cashier, kitchen
 * and label printing, and the plans of the open tab. It returns markup and binds no events;
 * buttons and rows carry data attributes and action names for the code that handles clicks. The
 * outlet's profile is the main source. On the register itself, printers saved on that register
 * alone are added to the cards and to the counts of the tabs.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { CashierProfile, PrintPlan } from '../../shared/records';
import { switchField } from '../../shared/screen/fields';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { ticket } from '../../subsystems';
import { registerReceiptPrinters } from '../printer-bindings';
import { kitchenPrinterRoutes, physicalPrinterDevices } from '../printer-records';
import { printerBridge } from '../printer-targets';
import { panelHead } from '../settings/settings-card';
import { cardButton } from './card-button';
import { cashierPrinterCard, lanAddress, registerReceiptPrinterCards } from './printer-cards';
import type { PrinterDestination } from './printer-destination';

/**
 * The order of the keys is the order of the tabs. The texts are English and go through `tr` when
 * drawn.
 */
const DESTINATIONS: Record<PrinterDestination, { tab: string; title: string; text: string; add: string }> = {
  lobby: {
    tab: 'Cashier Print',
    title: 'Cashier printers',
    text: 'Customer bills, receipts, checker copies, and order summaries.',
    add: 'Assign printer',
  },
  kitchen: {
    tab: 'Kitchen Print',
    title: 'Kitchen print plans',
    text: 'Use a connected printer for kitchen tickets or add a plan for a kitchen station.',
    add: 'Kitchen plan',
  },
  label: {
    tab: 'Label Printing',
    title: 'Label assignments',
    text: 'Item labels after an order is placed.',
    add: 'Assign printer',
  },
};

/** The outlet's printers, and what each of them prints. */
export function cashierPrinterSettingsPanel(
  profile: CashierProfile,
  destination: PrinterDestination,
  editable: boolean,
): Markup {
  const onRegister = state.route === 'pos';
  // Away from the register this is empty, so its cards and counts below come out as none.
  const own = onRegister ? registerReceiptPrinters() : {};
  // The register's own kitchen printer matters only while the outlet has no kitchen routes of its
  // own.
  const kitchenAvailable = onRegister && !kitchenPrinterRoutes(profile).length;
  // The chosen id must also be among the register's devices; an id whose device has gone doesn't
  // count.
  const kitchenInUse = kitchenAvailable && !!own.devices?.some(({ id }) => id === own.kitchenId);
  const ownCount = { lobby: own.activeId ? 1 : 0, kitchen: kitchenInUse ? 1 : 0, label: 0 };
  const devices = physicalPrinterDevices(profile);
  const cards = [
    ...devices.map(device => cashierPrinterCard(device, profile)),
    ...registerReceiptPrinterCards(own, kitchenAvailable),
  ];
  const plans = shownPlans(profile, destination);
  const { title, text, add } = DESTINATIONS[destination];

  // A cashier without editing rights can still add a receipt plan on the register. The box that
  // says nothing is assigned is left out when the register's own printer is counted: with no plans
  // and a count of 1 it would contradict the tab.
  return html`${raw(panelHead('Printer connections', 'Printers & print plans', 'Register each physical printer once, then assign it to cashier, kitchen, or label printing.'))}
    <section class="card cashier-settings-card">
      <header class="panel-tools">
        <div><h3>${tr('Printer devices')}</h3><p class="quiet">${tr('Find Wi-Fi, USB, or Bluetooth printers.')}</p></div>
        ${raw(deviceButtons(editable, onRegister, devices.length > 0))}
      </header>
      ${raw(cards.length ? html`<ul class="device-list">${raw(cards)}</ul>` : emptyBox('No printer devices yet'))}
    </section>
    <nav class="tabs plan-tabs">${raw(Object.entries(DESTINATIONS).map(([key, { tab }]) => destinationTab(key as PrinterDestination, tab)))}</nav>
    <section class="card cashier-settings-card" id="print-plans">
      <header class="panel-tools">
        <div><h3>${tr(title)}</h3><p class="quiet">${tr(text)}</p></div>
        ${raw(cardButton('add-plan', `+ ${tr(add)}`, { look: '', disabled: !(editable || (onRegister && destination === 'lobby')) }))}
      </header>
      ${raw((plans.length > 0 || !ownCount[destination]) && planList(plans, destination))}
    </section>`;

  function destinationTab(key: PrinterDestination, label: string): Markup {
    // Two receipt plans and a receipt printer of the register's own make 3.
    const count = shownPlans(profile, key).length + ownCount[key];
    const isOpen = key === destination;
    return html`<button type="button" id="printer-tab-${key}" class="${isOpen && 'active'}" aria-pressed="${String(isOpen)}" data-printer-destination="${key}">${tr(label)} <b>${count}</b></button>`;
  }
}

/**
 * Adding a LAN, USB or Bluetooth printer is open on the register even without editing rights, as
 * it can be saved there alone. The three-printer test and the built-in printer need those rights;
 * the test also needs a device, and the built-in button needs the bridge.
 */
function deviceButtons(editable: boolean, onRegister: boolean, hasDevices: boolean): Markup {
  const add = (type: string, label: string) =>
    cardButton(`add-${type}`, label, { look: '', disabled: !(editable || onRegister) });
  const buttons = [
    cardButton('three-printers', 'Test as 3 printers', { disabled: !editable || !hasDevices }),
    ...[add('lan', '+ Wi-Fi / LAN'), add('usb', '+ USB'), add('bluetooth', '+ Bluetooth')],
    printerBridge() && cardButton('add-builtin', '+ SUNMI built-in', { look: '', disabled: !editable }),
  ];
  return html`${raw(buttons)}`;
}

/** Printers that only the system reaches aren't set up here. */
function shownPlans({ printers }: CashierProfile, destination: PrinterDestination): PrintPlan[] {
  // A profile may lack the list for a destination, which counts as empty. The tabs and the list
  // both come through here, so their numbers agree.
  return (printers[destination] ?? []).filter(({ type }) => type !== 'system');
}

function planList(plans: readonly PrintPlan[], destination: PrinterDestination): Markup {
  if (!plans.length) {
    return destination === 'kitchen'
      ? emptyBox(
          'No kitchen print plan yet',
          'Create a plan, select any registered printer, then optionally route items, categories, or variants.',
        )
      : emptyBox(`No ${destination} assignment yet`, 'Register a printer device, then assign it here.');
  }
  if (destination === 'kitchen') return kitchenPlans(plans);
  return html`<ul class="device-list">${raw(plans.map(plan => planCard(plan, destination)))}</ul>`;
}

/**
 * Seven heads and the one for actions make eight columns, which the cells of `kitchenPlan` must
 * match in number and order.
 */
function kitchenPlans(plans: readonly PrintPlan[]): Markup {
  const heads = ['Kitchen print plan', 'Copies', 'Mode', 'Printer', 'Items', 'Categories', 'Variants'];
  return html`<table class="plan-table">
    <thead><tr>${raw(heads.map(head => html`<th>${tr(head)}${raw(head === 'Mode' && html`<small>${tr('Same order number · quantity stays together')}</small>`)}</th>`))}<th><span class="unseen">${tr('Actions')}</span></th></tr></thead>
    <tbody>${raw(plans.map(kitchenPlan))}</tbody>
  </table>`;
}

function kitchenPlan(plan: PrintPlan): Markup {
  // The names become the actions `pick-items`, `pick-categories` and `pick-variants`, and their
  // order follows the table's heads.
  const selections = [
    ['items', plan.item_ids],
    ['categories', plan.category_ids],
    ['variants', plan.variant_ids],
  ] as const;
  // Asks for the right to edit directly, since the `editable` of the panel isn't passed down to
  // the rows.
  const mode = switchField({
    name: 'print_separately',
    label: tr('One item per ticket'),
    on: !!plan.print_separately,
    disabled: !ticket.posSettingsEditable(),
  });
  // The copy of the whole order is mentioned only along with separate tickets; the flag by itself
  // shows nothing.
  const alsoTotal = !!plan.print_separately && !!plan.print_total_order;
  // Missing and empty lists both mean no restriction. With `category_ids` of [4] and the other two
  // empty, the plan no longer takes all items.
  const takesAll = selections.every(([, ids]) => !ids?.length);
  // `data-plan` tells the click handler which plan a button in the row belongs to. Copies of 0 or
  // none are shown as 1.
  return html`<tr data-plan="${plan.id}">
    <td><strong data-no-translate>${plan.plan_name || plan.name}</strong>${raw(takesAll && html`<small>${tr('All items')}</small>`)}</td>
    <td>${plan.copies || 1}</td>
    <td>${raw(mode)}${raw(alsoTotal && html`<small>${tr('+ total order copy')}</small>`)}</td>
    <td data-no-translate>${plan.name}<small>${plan.type === 'lan' ? lanAddress(plan) : titleCase(plan.type)}</small></td>
    ${raw(selections.map(([name, ids]) => html`<td><button type="button" class="link-button" data-printer-action="pick-${name}">${ids?.length ?? 0}/1000 · ${tr('Edit')}</button></td>`))}
    <td>${raw(planButtons('Delete'))}</td>
  </tr>`;
}

function planCard(plan: PrintPlan, destination: PrinterDestination): Markup {
  // Three copies of a label give 'Copies: 3'. One copy, a missing number or another destination
  // gives `false`, which the filter below drops along with its separator.
  const copies = destination === 'label' && Number(plan.copies) > 1 && `${tr('Copies')}: ${plan.copies}`;
  const line = [plan.name, titleCase(plan.type), `${plan.paper_width ?? 58} mm`, copies].filter(Boolean).join(' · ');
  // Kitchen plans are drawn as table rows, so a destination other than `lobby` is `label` here.
  return html`<li data-plan="${plan.id}">
    <span class="device-mark" data-no-translate>${destination === 'lobby' ? 'LB' : 'LA'}</span>
    <div class="device-text"><strong data-no-translate>${plan.plan_name || plan.name}</strong> <span class="badge accent">${tr(`Assigned to ${destination}`)}</span><small data-no-translate>${line}</small></div>
    <div class="device-actions">${raw(planButtons('Remove'))}</div>
  </li>`;
}

/**
 * The word differs by place, 'Delete' for kitchen plans and 'Remove' for assignments, but the
 * action behind it is the same.
 */
function planButtons(remove: string): Markup {
  const disabled = !ticket.posSettingsEditable();
  return html`${raw(cardButton('edit-plan', 'Edit', { disabled }))}${raw(cardButton('remove-plan', remove, { disabled }))}`;
}

function emptyBox(title: string, text?: string): Markup {
  return html`<div class="empty"><strong>${tr(title)}</strong>${raw(text && html`<p class="quiet">${tr(text)}</p>`)}</div>`;
}
