/*
 * Ties a print job at one destination to a registered printer and, for the kitchen, sets how its
 * tickets are split. Without any registered printer it opens the first-printer dialog instead. The
 * form is read once when bound and again when saved, and the change between the two readings is
 * carried onto the newest stored plan. What is stored is the device's record with the job laid
 * over it, so the chosen device must still exist at that moment.
 */
import { carryChange } from '../../shared/carry-change';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PrinterDevice, PrintPlan } from '../../shared/records';
import { fieldIn, selectField, switchField, textField } from '../../shared/screen/fields';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { newPrinterId, physicalPrinterDevices, requirePlan, withRow } from '../printer-records';
import { copiesField } from './first-plan-fields';
import { lanAddress } from './printer-cards';
import type { PrinterDestination, Rerender } from './printer-destination';
import { openPrinterDialog } from './printer-dialog';
import { openFirstPrinterDialog } from './printer-setup-entry';

/** Says which printer does a job, and for the kitchen how its tickets come out. */
export function openPrinterPlanDialog(destination: PrinterDestination, rerender: Rerender, planId?: string): void {
  // The profile must be loaded before this is called; the mark after it only quiets the type
  // checker.
  const profile = state.cashierProfile!;
  const printers = physicalPrinterDevices(profile);
  if (!printers.length) {
    openFirstPrinterDialog(destination, rerender);
    return;
  }
  const isKitchen = destination === 'kitchen';
  // Undefined for a new assignment and also for an id that finds nothing; in both cases the save
  // adds a plan under a fresh id.
  const known = planId ? profile.printers[destination]?.find(({ id }) => id === planId) : undefined;
  const plan: Partial<PrintPlan> = known ?? { plan_name: tr(NEW_NAMES[destination]) };
  const id = known?.id ?? newPrinterId();
  // Reads the form as a job. A switch that is off or disabled is absent from FormData, so has()
  // tells its state. The lobby form has no copies field, which reads as 0 and becomes 1.
  const jobOf = (form: HTMLFormElement): PlanJob => {
    const fields = new FormData(form);
    const separately = isKitchen && fields.has('print_separately');
    return {
      plan_name: String(fields.get('plan_name')).trim(),
      copies: Number(fields.get('copies')) || 1,
      print_separately: separately,
      print_total_order: separately && fields.has('print_total_order'),
      printer_id: String(fields.get('printer_id')),
    };
  };
  let opened: PlanJob;

  openPrinterDialog({
    title: tr(titleOf(isKitchen, !!planId)),
    subtitle: tr(
      isKitchen
        ? 'Select any registered physical printer and decide how its tickets are grouped.'
        : 'Select a registered printer for this output.',
    ),
    narrow: true,
    body: html`${raw(textField({ name: 'plan_name', label: tr(isKitchen ? 'Print plan name' : 'Assignment name'), value: plan.plan_name || plan.name || '', required: true, isName: !!known, more: html`maxlength="120"` }))}
      ${raw(printerField(printers, plan.printer_id))}
      ${raw(isKitchen ? ticketFields(plan) : destination === 'label' && planCopies(plan))}`,
    save: 'Save',
    rerender,
    bind(form) {
      bindTotal(form);
      // Taken from the form, not from the plan, so both readings are evened out alike: a plan
      // without copies reads as 1 both times and shows no change.
      opened = jobOf(form);
    },
    prepare(form) {
      const asked = jobOf(form);
      return {
        update(newest) {
          // If the copies went from 1 to 2 here while the plan was renamed elsewhere, the new name
          // stays and the copies become 2. A new plan has nothing to merge with.
          const now = known && requirePlan(newest, destination, id, rerender);
          // What others have changed of it since it was opened stays.
          const job: Partial<PrintPlan> = now ? carryChange<Partial<PrintPlan>>(opened, asked, now) : asked;
          // Looked up among the newest devices, as the printer may have been removed since the
          // dialog opened. The throw comes before the list is touched.
          const device = newest.devices?.find(row => row.id === job.printer_id);
          if (!device)
            throw new Error(tr('The selected printer is unavailable. Reopen the assignment to choose a printer.'));
          // The form holds no routing, so a new plan starts with three empty lists.
          const { item_ids = [], category_ids = [], variant_ids = [] } = job;
          const { plan_name, copies, print_separately, print_total_order } = job;
          // The order matters: the device's fields come first, then the job's. The plan's own id
          // replaces the device's id, which lives on as printer_id.
          const plan: PrintPlan = {
            ...device,
            item_ids,
            category_ids,
            variant_ids,
            plan_name,
            copies,
            print_separately: !!print_separately,
            print_total_order: !!print_separately && !!print_total_order,
            id,
            printer_id: device.id,
          };
          newest[destination] = withRow(newest[destination] ?? [], plan);
        },
        success: isKitchen ? 'Kitchen print plan saved.' : 'Printer assignment saved.',
      };
    },
  });
}

/** What the dialog says of a plan. */
type PlanJob = Required<
  Pick<PrintPlan, 'plan_name' | 'copies' | 'print_separately' | 'print_total_order' | 'printer_id'>
>;

const NEW_NAMES = { lobby: 'Lobby printer', kitchen: 'Kitchen print plan', label: 'Label printer' };

function titleOf(isKitchen: boolean, isKnown: boolean): string {
  if (isKnown) return isKitchen ? 'Edit kitchen plan' : 'Edit printer assignment';
  return isKitchen ? 'Add kitchen print plan' : 'Add printer assignment';
}

function printerField(printers: readonly PrinterDevice[], chosen: string | undefined): Markup {
  const choices = printers.map(printer => ({
    value: printer.id,
    label: `${printer.name} · ${printer.type === 'lan' ? lanAddress(printer) : titleCase(printer.type)}`,
    isName: true,
  }));
  // A printer that is not listed, or none at all, falls back to the first. That relies on a
  // non-empty list, which the dialog makes sure of before it gets here.
  const value = printers.some(({ id }) => id === chosen) ? chosen : printers[0]!.id;
  return selectField({ name: 'printer_id', label: tr('Printer'), value: value!, required: true }, choices);
}

function planCopies({ copies }: Partial<PrintPlan>): Markup {
  // A missing or zero count is shown as 1.
  return copiesField('Number of copies', 'Each generated ticket prints this many times.', copies || 1);
}

function ticketFields(plan: Partial<PrintPlan>): Markup {
  const { print_separately, print_total_order } = plan;
  const separately = switchField({
    name: 'print_separately',
    label: tr('One item per ticket'),
    hint: tr(
      'Keep the same order number on every ticket. Quantity 3 stays on one ticket showing 3. Different options or notes remain separate.',
    ),
    on: !!print_separately,
  });
  const total = switchField({
    name: 'print_total_order',
    label: tr('Also print the total order'),
    hint: tr('Print one combined copy in addition to the separate item tickets.'),
    on: !!print_separately && !!print_total_order,
  });
  return html`<h3>${tr('Printer settings')}</h3>
    ${raw(planCopies(plan))}
    ${raw(separately)}<div id="plan-total">${raw(total)}</div>`;
}

/** A total is printed beside single items only. */
function bindTotal(form: HTMLFormElement): void {
  // Absent outside the kitchen, where there is nothing to bind.
  const total = $('#plan-total', form);
  if (!total) return;
  const separately = fieldIn(form, 'print_separately');
  // Hiding alone would still send the switch with the form; disabling it keeps it out of FormData.
  // Its checked state is untouched, so it returns as it was when single tickets are switched on
  // again.
  const follow = () => {
    total.hidden = !separately.checked;
    fieldIn(form, 'print_total_order').disabled = !separately.checked;
  };
  separately.addEventListener('change', follow);
  // Run once by hand, since the change event does not fire for the state the form opens with.
  follow();
}
