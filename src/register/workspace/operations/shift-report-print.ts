/*
 * Lets a person choose printer, paper and sections for a shift report, previews the result and
 * prints it; short slips go out without a dialog. The preview and the printing build their lines
 * and layout through the same functions, so the choices in the form lead to the same rows in both.
 * The shift is read from the screen again for each preview and before printing. Handover records
 * take another path than shifts: they offer fewer sections and have their own line printer.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { CashierProfile, HandoverRecord, PrintPlan } from '../../../shared/records';
import { fieldIn, selectField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import type { ReportLine } from '../shift-report/shift-report-lines';
import type { ShiftPrintSnapshot } from '../shift-report/shift-snapshot';
import { main } from './operations-context';
import { reportLayout } from './report-paper';
import { outputReport } from './shift-report-output';

/**
 * The sections that a saved handover offers; profit is not among them, whatever the person may
 * see.
 */
const HANDOVER_SECTIONS = ['sales', 'sales_details', 'payments', 'items', 'categories', 'bookkeeping'];

/** Asks for printer, paper and sections of the report on the screen, and shows what will come out. */
export async function printShift(given?: CashierProfile | null): Promise<void> {
  const { state, tr } = main;
  // The displayed shift is read from what the register has drawn, so it must have been drawn once
  // before the dialog can open.
  if (!state.cashierShiftPrintSnapshot) await main.renderPOS(true);
  const profile = given ?? state.cashierProfile ?? state.posData?.cashierProfile ?? null;
  const snapshot = displayedShift();
  // Kept from the moment of opening, to be compared with what is on the screen when printing
  // starts.
  const { id } = snapshot.record;
  const routes = reportPrinters(profile);

  formDialog<boolean>(main, {
    id: 'pos-shift-print',
    title: tr('Print detailed shift report'),
    wide: true,
    body: printForm(snapshot, routes),
    submit: tr('Print report'),
    // Not waited for: the dialog is usable while fonts load, and the preview follows.
    bind: form => void followChoices(form, routes),
    check: form => (chosenSections(form).length ? null : tr('Select at least one section.')),
    save: async form => {
      const route = chosenRoute(form, routes);
      const { record, summary } = displayedShift();
      // The view behind the dialog may show another shift by now, and its figures must not be
      // printed under this choice. Compared as text, 5 and '5' are the same shift.
      if (String(record.id) !== String(id))
        throw new Error('The selected shift changed. Close this dialog and print the selected shift.');
      const lines = reportLines({ record, summary }, chosenSections(form));
      // The width from the form counts only if the chosen printer has none of its own.
      await outputReport(lines, route, Number(fieldIn(form, 'paper_width').value), id, profile);
      // False stands for system printing, where the person still has to confirm, and leads to the
      // other message.
      return !!route;
    },
    saved: isSent => main.toast(tr(isSent ? 'Report sent to printer.' : 'Report opened in system printing.')),
  });
}

/** The outlet's receipt printers, after the one that only this register has. */
function reportPrinters(profile: CashierProfile | null): PrintPlan[] {
  const own = main.registerReceiptPrinter();
  const plans = profile?.printers?.lobby ?? [];
  // The register's own printer is listed only while the app reaches it; the outlet's plans are
  // listed in any case.
  return own && main.bridgePrinterTarget(own) ? [own, ...plans] : plans;
}

/** Prints a slip on the first receipt printer that the app reaches. */
export async function printSlip(lines: readonly ReportLine[], profile: CashierProfile | null): Promise<void> {
  const printer = reportPrinters(profile).find(route => main.bridgePrinterTarget(route));
  if (!printer) throw new Error(main.tr('Configure a cashier printer in POS settings first.'));
  // A slip comes out once, whatever number of copies the printer is set to. The zero width lets
  // outputReport take 58 mm for a printer without a width.
  await outputReport(lines, { ...printer, copies: 1 }, 0, 0, profile);
}

/** What the shift view shows; it may have been drawn anew since. */
function displayedShift(): ShiftPrintSnapshot {
  // The drawn section names its snapshot; if no section is on the page, the key is undefined and
  // the report view is asked without one.
  const section = document.querySelector<HTMLElement>('.cashier-shift-report[data-shift-snapshot]');
  return globalThis.NalvoShiftReport!.displayed(main.state, section?.dataset['shiftSnapshot']);
}

const isHandover = ({ record }: Pick<ShiftPrintSnapshot, 'record'>): boolean => record.record_type === 'handover';

function printForm(snapshot: ShiftPrintSnapshot, routes: readonly PrintPlan[]): Markup {
  const { tr } = main;
  // The empty value means no route, which chosenRoute relies on.
  const printers = [
    { value: '', label: tr('System / manufacturer driver') },
    ...routes.map(({ id, plan_name, name, type }) => ({
      value: id,
      label: `${plan_name || name} · ${type}`,
      isName: true,
    })),
  ];
  // What the app reaches needs no look into the list.
  const reached = routes.find(route => main.bridgePrinterTarget(route))?.id;
  // These widths serve system printing and printers without a width.
  const papers = [58, 80].map(width => ({ value: width, label: `${width} mm` }));
  return html`<div class="shift-print-form">
    <div>
      ${raw(isHandover(snapshot) && historicalNotice(snapshot))}
      ${raw(shownShift(snapshot))}
      ${raw(selectField({ name: 'route_id', label: tr('Printer'), value: reached }, printers))}
      ${raw(selectField({ name: 'paper_width', label: tr('System paper width'), value: 58 }, papers))}
      ${raw(sectionChoices(snapshot))}
    </div>
    <section>
      <h3>${tr('Receipt preview')}</h3>
      <div class="shift-print-preview" data-shift-preview></div>
    </section>
  </div>`;
}

function historicalNotice({ record }: ShiftPrintSnapshot): Markup {
  const { tr, dateTime } = main;
  return html`<p class="note"><strong>${tr('Historical report')}</strong><br>
    ${tr('This prints the selected saved handover, not today’s shift closing.')}<br>
    ${dateTime(record.start_time)} — ${dateTime(record.end_time)}</p>`;
}

function shownShift({ record }: ShiftPrintSnapshot): Markup {
  const { tr, dateTime, state } = main;
  const cashier = record.operator_name || state.boot?.user.name;
  return html`<p class="quiet">${tr('Matches the totals displayed on the Shift screen.')}<br>
    ${tr('Cashier')}: <span data-no-translate>${cashier}</span> · ${dateTime(record.start_time)}</p>`;
}

function sectionChoices(snapshot: ShiftPrintSnapshot): Markup {
  const { sections, defaultSections } = globalThis.NalvoShiftReport!;
  const { tr, can } = main;
  // For a handover the fixed list alone decides; for a shift everything is offered except profit,
  // which needs the right to see costs.
  const offered = sections.filter(([key]) =>
    isHandover(snapshot) ? HANDOVER_SECTIONS.includes(key) : key !== 'profit' || can('cogs'),
  );
  const boxes = offered.map(
    ([key, title]) =>
      html`<label class="choice with-box"><input type="checkbox" name="sections" value="${key}"${defaultSections.includes(key) && ' checked'}><span>${tr(title)}</span></label>`,
  );
  return html`<fieldset class="labelled-field choice-field"><legend>${tr('Select sections')}</legend><div class="shift-sections">${raw(boxes)}</div></fieldset>`;
}

function chosenSections(form: HTMLFormElement): string[] {
  // The values come in the order of the boxes on the page, not in the order of ticking.
  return [...form.querySelectorAll<HTMLInputElement>('[name="sections"]:checked')].map(({ value }) => value);
}

function chosenRoute(form: HTMLFormElement, routes: readonly PrintPlan[]): PrintPlan | undefined {
  const { value } = fieldIn(form, 'route_id');
  // Values of a select are text while ids may be numbers, hence String. The empty value is ruled
  // out first, so system printing cannot match a plan.
  return routes.find(({ id }) => value !== '' && String(id) === value);
}

async function followChoices(form: HTMLFormElement, routes: readonly PrintPlan[]): Promise<void> {
  const show = () => showPreview(form, chosenRoute(form, routes));
  // Change events bubble up to the form, so one listener covers printer, paper and sections.
  form.addEventListener('change', show);
  await document.fonts?.ready;
  // Drawn only now, because a layout measured before the fonts are ready could break lines
  // elsewhere than the print does.
  show();
}

function showPreview(form: HTMLFormElement, route: PrintPlan | undefined): void {
  const place = form.querySelector<HTMLElement>('[data-shift-preview]')!;
  // The printer's own width comes before the form's, as in outputReport; otherwise the preview
  // would break lines differently from the paper.
  const width = Number(route?.paper_width || fieldIn(form, 'paper_width').value || 58);
  try {
    const { dots, rows } = reportLayout(reportLines(displayedShift(), chosenSections(form)), width);
    draw(place, globalThis.NalvoShiftReport!.previewSvg(rows, dots));
    // Set in millimetres, so an 80 mm report looks wider than one of 58 mm.
    place.style.width = `${width}mm`;
  } catch (failure) {
    // A report that cannot be built leaves its message in place of the picture, and the next
    // change tries again.
    place.textContent = (failure as Error).message;
  }
}

function reportLines(
  { record, summary }: Pick<ShiftPrintSnapshot, 'record' | 'summary'>,
  sections: string[],
): ReportLine[] {
  const { idr, number, dateTime, tr, can, state, currentStore } = main;
  const storeName = currentStore()?.name ?? '';
  // What both line printers need: the formatting, the translation and the store's name, empty when
  // no store is chosen.
  const texts = { idr, number, dateTime, tr, storeName };
  if (isHandover({ record })) {
    const handover = record as unknown as HandoverRecord;
    return globalThis.NalvoHandoverView!.printLines(handover, summary, sections, texts);
  }
  // Handed over for shifts alone: whether costs may be shown, and the signed-in person's name.
  const own = { canProfit: can('cogs'), operatorName: state.boot?.user.name ?? '' };
  return globalThis.NalvoShiftReport!.printLines(record, summary, sections, { ...texts, ...own });
}
