/*
 * Draws the questions about a new printer's first job and turns the answers into a print plan. The
 * fields depend on the destination: the lobby is asked for a job name, labels also for copies, and
 * the kitchen for ticket splitting and categories too. The form is read at once into a plan, and
 * the function handed back later adds that plan to whichever list of printers it is given.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { OutletPrinters, PrinterDevice, PrintPlan } from '../../shared/records';
import { labelled, switchField } from '../../shared/screen/fields';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerCatalog } from '../../subsystems';
import { withRow } from '../printer-records';
import type { PrinterDestination } from './printer-destination';

const LABELS = { lobby: 'Lobby / cashier', kitchen: 'Kitchen', label: 'Label' };
/**
 * Also the value the job name starts with, so a new plan can be saved without typing.
 */
export const JOB_NAMES = { lobby: 'Cashier receipt', kitchen: 'Kitchen station', label: 'Item labels' };

/** Asked with a new printer: what it prints first. */
export function newPrinterAssignmentFields(destination: PrinterDestination): Markup {
  const isKitchen = destination === 'kitchen';
  // Required and filled beforehand. Should it hold nothing but spaces, newPrinterAssignment falls
  // back to the printer's name.
  const job = html`<span class="field"><input name="plan_name" maxlength="120" required value="${tr(JOB_NAMES[destination])}" placeholder="${tr('Example: Alcoholic beverages kitchen or Cashier floor 2')}"></span>`;
  return html`<section class="first-plan">
    <div><h3>${tr(`Add to ${LABELS[destination]} printing`)}</h3>
    <p class="quiet">${tr(isKitchen ? 'Saving this device also creates its first kitchen plan.' : 'Saving this device also creates its first printer assignment.')}</p></div>
    ${raw(labelled(tr('Job name'), job, tr('Free text identifies exactly where and why this printer is used.')))}
    ${raw(destination !== 'lobby' && copiesField('Number of tickets to print', 'Print one to three copies for each generated ticket.', 1))}
    ${raw(isKitchen && kitchenFields())}
  </section>`;
}

/** One to three copies; the number can't be typed. */
export function copiesField(title: string, hint: string, copies: number): Markup {
  // The limits 1 and 3 stand on the input, and the step buttons carry -1 and 1. The label's id is
  // fixed, so a page should hold one such field at a time.
  return html`<div class="switch-line"><span><strong id="copies-label">${tr(title)}</strong><small>${tr(hint)}</small></span>
    <span class="stepper"><button type="button" data-step="-1" aria-label="${tr('Decrease copies')}">−</button><input type="number" name="copies" value="${copies}" min="1" max="3" readonly aria-labelledby="copies-label"><button type="button" data-step="1" aria-label="${tr('Increase copies')}">+</button></span>
  </div>`;
}

function kitchenFields(): Markup {
  const separately = switchField({
    name: 'print_separately',
    label: tr('One item per ticket'),
    hint: tr('Keep the same order number on every ticket. Quantity 3 stays on one ticket showing 3.'),
    on: false,
  });
  // Starts disabled because the switch above starts off; bindNewPrinterAssignment keeps the two in
  // step.
  const total = switchField({
    name: 'print_total_order',
    label: tr('Also print the total order'),
    hint: tr('When per-item printing is on, add one combined order ticket.'),
    on: false,
    disabled: true,
  });
  // Data that hasn't loaded counts as no categories, and the note for an empty menu is shown. The
  // depth of each row goes into a style variable, so nested categories can be set apart.
  const categories = registerCatalog.categoryTreeRows(state.posPrinterData?.categories ?? []);
  const choices = categories.map(
    ({ id, name, _depth }) =>
      html`<label class="switch-line" style="--depth: ${_depth}"><span data-no-translate>${name}</span><input type="checkbox" role="switch" name="category_ids" value="${id}"></label>`,
  );
  const none = html`<p class="quiet">${tr('No menu categories have been created yet. This printer will include every menu item.')}</p>`;
  return html`${raw(separately)}${raw(total)}
    <div><h3>${tr('Include on ticket')}</h3>
    <p class="quiet">${tr('Select any menu categories for this printer. Leave all categories off to include every menu item.')}</p></div>
    ${raw(choices.length ? html`<div class="ticket-categories">${raw(choices)}</div>` : none)}`;
}

/** The total comes beside tickets for single items only. */
export function bindNewPrinterAssignment(form: HTMLFormElement): void {
  // Lobby and label forms lack these switches, so nothing is bound there. The kitchen draws both
  // together, which is why the second is taken for granted once the first is found.
  const separately = $<HTMLInputElement>('[name="print_separately"]', form);
  const total = $<HTMLInputElement>('[name="print_total_order"]', form);
  separately?.addEventListener('change', () => {
    total!.disabled = !separately.checked;
    // Cleared as well as disabled, so turning the first switch on again doesn't bring back an old
    // tick.
    if (total!.disabled) total!.checked = false;
  });
}

/** Reads the plan now, as the fields are off while it is saved; the answer adds it to the newest printers. */
export function newPrinterAssignment(
  form: HTMLFormElement,
  device: PrinterDevice,
  destination: PrinterDestination,
): (printers: OutletPrinters) => void {
  // FormData leaves out disabled fields and unticked boxes, which is why has() is enough to read a
  // switch.
  const fields = new FormData(form);
  const isKitchen = destination === 'kitchen';
  // Tied to the kitchen, and the total order below is tied to this in turn: a total without single
  // tickets can't get into a plan.
  const separately = isKitchen && fields.has('print_separately');
  const ticked = $$<HTMLInputElement>('[name="category_ids"]:checked', form).map(({ value }) => Number(value));
  // Starts from the printer's own fields and then sets the plan's. For the printer "a1" the plan
  // is "plan-a1" with printer_id "a1". The lobby has no copies field, so Number(null) gives 0 and
  // the plan gets 1. An empty list of categories in a kitchen plan stands for the whole menu, as
  // the form says.
  const plan: PrintPlan = {
    ...device,
    // Always the same: a save whose reply got lost is made again.
    id: `plan-${device.id}`,
    printer_id: device.id,
    plan_name: String(fields.get('plan_name') ?? '').trim() || device.name,
    copies: Number(fields.get('copies')) || 1,
    print_separately: separately,
    print_total_order: separately && fields.has('print_total_order'),
    item_ids: [],
    category_ids: isKitchen ? ticked : [],
    variant_ids: [],
  };
  // The destination is also the key of the list. A list that doesn't exist yet starts empty.
  return printers => {
    printers[destination] = withRow(printers[destination] ?? [], plan);
  };
}
