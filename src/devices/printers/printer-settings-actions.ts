/*
 * Makes the buttons, tabs and boxes of the printers' settings work. Binding reads the action name,
 * the id and the register-only mark from data attributes, and one shared click handler runs the
 * matching entry of ACTIONS. That handler awaits the action and shows a failure as a toast, so
 * actions may simply throw. Listeners sit on the elements present at the call, so a redrawn panel
 * has to be bound again. Most actions hand `rerender` on to the dialog or save that they start.
 */
import type { PrinterType } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { kitchenPrinterRoutes, printerDevices, requireKitchenPlan } from '../printer-records';
import { printerBridge } from '../printer-targets';
import { commitCashierSettings } from '../settings-autosave';
import { connectBluetoothPrinter, disconnectBluetoothPrinter } from './bluetooth-printer-actions';
import { openBluetoothPrinterEditor, pairCashierPrinter } from './bluetooth-printer-dialogs';
import { refreshBluetoothPrinterStates } from './bluetooth-printer-state';
import { findBuiltInPrinter, openBuiltInPrinterDialog } from './builtin-printer-dialog';
import { openPrinterCategoryPicker, openPrinterItemPicker, openPrinterVariantPicker } from './kitchen-routing-pickers';
import { openLanPrinterDialog } from './lan-printer-dialog';
import { openPrinterPlanDialog } from './print-plan-dialog';
import { checkCashierPrinter, removePrinterDevice, testCashierPrinter } from './printer-card-actions';
import type { PrinterDestination, Rerender } from './printer-destination';
import { openFirstPrinterDialog, openPrinterDeviceSetup } from './printer-setup-entry';
import {
  registerOnlyPrinter,
  removeRegisterPrinter,
  testRegisterPrinter,
  useForKitchen,
  useForReceipts,
} from './register-printer-actions';
import { createThreePrinterTestSetup } from './three-printer-test';
import { openUsbPrinterDialog } from './usb-printer-dialog';

/**
 * Put together at the click from what was read when the panel was bound. The id is empty for
 * buttons that stand at neither a printer nor a plan, such as those that add one.
 */
interface Press {
  button: HTMLButtonElement;
  /** Of the printer or plan that the button stands at. */
  id: string;
  /** The printer is saved on this register alone. */
  registerOnly: boolean;
  /**
   * The tab that was shown when the panel was bound.
   */
  destination: PrinterDestination;
  rerender: Rerender;
}

/** What each button of the printers' settings does. */
const ACTIONS: Record<string, (press: Press) => unknown> = {
  'add-lan': press => addPrinter('lan', press),
  'add-usb': press => addPrinter('usb', press),
  'add-bluetooth': press => addPrinter('bluetooth', press),
  'add-builtin': ({ rerender }) => openBuiltInPrinterDialog(rerender),
  'three-printers': ({ rerender }) => createThreePrinterTestSetup(rerender),

  edit: editPrinter,
  // Ignores registerOnly, since the Check button is drawn only on the outlet's LAN printers.
  check: ({ id, button }) => checkCashierPrinter(id, button),
  test: ({ id, button, registerOnly }) =>
    whileSending(button, () => (registerOnly ? testRegisterPrinter(id) : testCashierPrinter(id))),
  // Both functions take the same arguments; the mark on the card decides which store the printer
  // leaves.
  remove: ({ id, rerender, registerOnly }) =>
    (registerOnly ? removeRegisterPrinter : removePrinterDevice)(id, rerender),
  'usb-connect': ({ id, rerender }) => openUsbPrinterDialog(rerender, { deviceId: id, autoDetect: true }),
  'bluetooth-connect': ({ id, button, rerender, registerOnly }) =>
    connectBluetoothPrinter(id, rerender, button, { registerOnly }),
  'bluetooth-choose': ({ id, button, rerender, registerOnly }) =>
    connectBluetoothPrinter(id, rerender, button, { registerOnly, chooseDevice: true }),
  'bluetooth-disconnect': ({ id, button, registerOnly }) => disconnectBluetoothPrinter(id, button, registerOnly),
  'use-for-receipts': ({ id, rerender }) => useForReceipts(id, rerender),
  'use-for-kitchen': ({ id, rerender }) => useForKitchen(id, rerender),

  'add-plan': addPlan,
  'edit-plan': ({ id, destination, rerender }) => openPrinterPlanDialog(destination, rerender, id),
  'remove-plan': ({ id, destination, rerender }) => removePrinterAssignment(id, destination, rerender),
  'pick-items': ({ id, rerender }) => openPrinterItemPicker(id, rerender),
  'pick-categories': ({ id, rerender }) => openPrinterCategoryPicker(id, rerender),
  'pick-variants': ({ id, rerender }) => openPrinterVariantPicker(id, rerender),
};

/** Makes the panel of the printers work. */
export function bindPrinterSettingsActions(
  panel: HTMLElement,
  destination: PrinterDestination,
  rerender: Rerender,
): void {
  for (const tab of $$('[data-printer-destination]', panel))
    tab.addEventListener('click', () => {
      // Stored before the redraw, because shownDestination reads the tab from the state.
      state.cashierPrinterDestination = tab.dataset['printerDestination']!;
      void rerender(false);
    });
  for (const button of $$<HTMLButtonElement>('[data-printer-action]', panel)) {
    const printer = button.closest<HTMLElement>('[data-printer]');
    // The printer around a button goes before a plan around it, and an empty string stands for
    // neither.
    const id = printer?.dataset['printer'] ?? button.closest<HTMLElement>('[data-plan]')?.dataset['plan'] ?? '';
    // The attribute is written without a value, so its presence is what counts.
    const registerOnly = !!printer && 'registerOnly' in printer.dataset;
    // A new data-printer-action needs an entry in ACTIONS. A name without one fails only at the
    // click, inside the try, and shows as a toast.
    const act = ACTIONS[button.dataset['printerAction']!]!;
    button.addEventListener('click', async () => {
      try {
        await act({ button, id, registerOnly, destination, rerender });
      } catch (failure) {
        toast((failure as Error).message || 'Printer setup did not finish.', 'error');
      }
    });
  }
  for (const box of $$<HTMLInputElement>('[data-plan] [name="print_separately"]', panel))
    box.addEventListener('change', () => void printSeparately(box, rerender));
  // Not awaited: the panel works at once, and the button's text changes later if something is
  // found.
  void nameBuiltInPrinter($<HTMLButtonElement>('[data-printer-action="add-builtin"]', panel));
  void refreshBluetoothPrinterStates();
}

async function addPrinter(type: PrinterType, { rerender, destination }: Press): Promise<void> {
  // Pairs a Bluetooth printer for this register's kitchen only if all of these hold: the POS is
  // open, the kitchen tab is shown, there is a bridge, and the profile has no kitchen route yet.
  // With one route already there, the ordinary setup opens.
  const forThisKitchen =
    type === 'bluetooth' &&
    state.route === 'pos' &&
    destination === 'kitchen' &&
    !!printerBridge() &&
    !kitchenPrinterRoutes(state.cashierProfile).length;
  const onError = (message: string) => toast(message || 'Printer setup did not finish.', 'error');
  if (forThisKitchen)
    await pairCashierPrinter(rerender, onError, { registerOnly: true, registerDestination: 'kitchen' });
  else await openPrinterDeviceSetup(type, rerender, { onError });
}

async function editPrinter({ id, rerender, registerOnly }: Press): Promise<void> {
  // Printers of this register are looked up apart from the outlet's profile. One that has gone
  // meanwhile opens nothing.
  if (registerOnly) {
    const own = registerOnlyPrinter(id);
    if (own) await openPrinterDeviceSetup(own.type, rerender, { registerOnly, deviceId: id });
    return;
  }
  // Undefined without a profile or when the printer is gone; no branch matches then, and no dialog
  // opens.
  const type = state.cashierProfile && printerDevices(state.cashierProfile).find(device => device.id === id)?.type;
  if (type === 'lan') openLanPrinterDialog(rerender, { deviceId: id });
  else if (type === 'usb') openUsbPrinterDialog(rerender, { deviceId: id });
  else if (type === 'bluetooth') openBluetoothPrinterEditor(rerender, id);
  else if (type === 'builtin') await openBuiltInPrinterDialog(rerender, id);
}

async function whileSending(button: HTMLButtonElement, send: () => Promise<void>): Promise<void> {
  // Kept to be put back afterwards. The `finally` restores the button after a failure too, while
  // the error travels on to the click handler's toast.
  const label = button.textContent;
  button.disabled = true;
  button.textContent = tr('Sending…');
  try {
    await send();
  } finally {
    button.disabled = false;
    button.textContent = label;
  }
}

/** Whoever may not change the outlet's settings adds a printer for the receipts of this register. */
function addPlan({ destination, rerender }: Press): void {
  // All three conditions must hold; on another tab or route the plan dialog opens even without the
  // right to edit.
  const ownOnly = state.route === 'pos' && destination === 'lobby' && !ticket.posSettingsEditable();
  if (ownOnly) openFirstPrinterDialog(destination, rerender, { registerOnly: true });
  else openPrinterPlanDialog(destination, rerender);
}

async function removePrinterAssignment(id: string, destination: PrinterDestination, rerender: Rerender): Promise<void> {
  // Serves only to name the plan in the question. If it isn't found, or has no name, trim()
  // removes the line break that would lead the text.
  const plan = state.cashierProfile?.printers[destination]?.find(row => row.id === id);
  const question = tr('Remove this print plan? Nothing prints through it any more.');
  if (!confirm(`${plan?.plan_name || plan?.name || ''}\n${question}`.trim())) return;
  await commitCashierSettings({
    updatePrinters(printers) {
      // Filters the list handed in by the save, not the one read for the question. A missing list
      // counts as empty, and a plan that is already gone changes nothing.
      printers[destination] = (printers[destination] ?? []).filter(plan => plan.id !== id);
    },
    message: 'Printer assignment removed and settings saved.',
    rerender,
  });
}

async function printSeparately(box: HTMLInputElement, rerender: Rerender): Promise<void> {
  const planId = box.closest<HTMLElement>('[data-plan]')!.dataset['plan']!;
  // Read before the wait, and the box is disabled until the answer, so that one change is saved at
  // a time.
  const on = box.checked;
  box.disabled = true;
  const saved = await commitCashierSettings({
    updatePrinters(printers) {
      const plan = requireKitchenPlan(printers, planId, rerender);
      plan.print_separately = on;
      // Turning separate tickets off clears print_total_order along with it; turning them on
      // leaves that value as it was.
      if (!on) plan.print_total_order = false;
    },
    message: on
      ? 'Kitchen printing saved: one item per ticket, keeping its quantity and order number.'
      : 'Kitchen printing saved: combined order ticket.',
    rerender,
  });
  if (saved) return;
  // Puts the tick back to what is still saved. Setting it by script fires no change event, so this
  // doesn't start another save.
  box.checked = !on;
  box.disabled = false;
}

/** Tells when the register has a printer of its own that can be set up. */
async function nameBuiltInPrinter(button: HTMLButtonElement | null): Promise<void> {
  // Without the button no search starts, and a failed search counts as nothing found, so the panel
  // shows no error for it.
  const found = button && (await findBuiltInPrinter().catch(() => undefined));
  // The panel may have been redrawn during the search; the old button is then out of the page and
  // not worth changing.
  if (!found || !button.isConnected) return;
  button.textContent = tr('SUNMI built-in detected');
  button.title = tr('Select to configure the built-in printer. Detection does not print or change settings.');
}
