/*
 * Shows a settings card with one row for each label plan, and a dialog that edits the stickers of
 * the printer behind a plan. The row's button carries the plan's id, from which the dialog finds
 * the plan and then its printer in the cashier profile. Form entries pass through the label
 * printer's own `settings` both for the preview and for saving, so the two agree. Saving writes
 * the result to the printer and to the plans that print on it, then draws the settings again.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { CashierProfile, OutletPrinters, PrinterDevice, PrintPlan } from '../../../shared/records';
import { amountIn, choiceField, decimalField, fieldIn, selectField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { actionButton } from './operation-parts';
import { main } from './operations-context';

/**
 * Used to give the section its id and to find the earlier one for removal, so both must stay the
 * same.
 */
const SECTION = 'pos-sticker-settings';

/** Adds the label printers, with the stickers that they hold, to the printers of the register's settings. */
export function printerSettings(profile: CashierProfile): void {
  // Removing the old section first makes repeated calls replace the card instead of adding
  // another.
  document.getElementById(SECTION)?.remove();
  const page = document.querySelector('.cashier-settings-page');
  if (!page) return;
  const { tr } = main;
  const { label: plans = [] } = profile.printers;
  const none = html`<p class="quiet">${tr('Add a Bluetooth, USB, LAN or system printer above and assign it to Labels first.')}</p>`;
  const section = document.createElement('section');
  section.id = SECTION;
  section.className = 'card cashier-settings-card';
  draw(
    section,
    html`<header><p class="eyebrow">${tr('Item stickers')}</p><h3>${tr('Fixed-size label printing')}</h3>
      <p class="quiet">${tr('Item name, variants, toppings and notes. No prices. Use the language supported by your printer; proprietary models can use a system driver.')}</p></header>
    ${raw(plans.length ? plans.map(plan => stickerRow(plan, printerOf(plan, profile.printers))) : none)}`,
  );
  page.append(section);
}

/** A plan without a saved printer stands for its own. */
function printerOf(plan: PrintPlan, { devices = [] }: OutletPrinters): PrinterDevice {
  // Plans have the fields of a printer too, so the plan itself can stand in when no device
  // matches.
  return devices.find(({ id }) => id === plan.printer_id) ?? plan;
}

function stickerRow(plan: PrintPlan, printer: PrinterDevice): Markup {
  const { tr, can } = main;
  // These defaults fill in for undefined values. Stored values are shown as they are: a printer
  // saved with 600 dpi reads "600 dpi" here, though the dialog would settle on 203.
  const { type, label_size = '40x30', printer_language = 'escpos', label_dpi = 203 } = printer;
  const line = `${type} · ${label_size} mm · ${printer_language.toUpperCase()} · ${label_dpi} dpi`;
  // The button passes on the plan's id, not the printer's, because `editLabel` looks among the
  // label plans.
  const action = can('settings', 'update')
    ? actionButton('label-setup', 'Sticker setup', html`data-route-id="${plan.id}"`)
    : html`<span class="quiet">${tr('View only')}</span>`;
  return html`<div class="sticker-row"><div><strong data-no-translate>${plan.plan_name || plan.name}</strong><small data-no-translate>${line}</small></div>${raw(action)}</div>`;
}

/**
 * Fixed lines for the preview, so it can be drawn without an order.
 */
const SAMPLE = ['Kuvo POS · #001', 'Milk tea', 'Red Bean Milk Tea', 'Sugar 50% · Ice less', 'Pearls · No lid', '1/1'];

/** Asks for the stickers of a label printer, and shows one. */
export function editLabel(planId: string): void {
  const { tr, state, can } = main;
  const labels = globalThis.NalvoLabelPrinter;
  const printers = state.cashierProfile?.printers;
  const plan = printers?.label?.find(({ id }) => id === planId);
  // Repeats the permission check of the row, so a direct call opens nothing either. A missing
  // profile, plan or label printer also ends it quietly.
  if (!printers || !plan || !labels || !can('settings', 'update')) return;
  const printer = printerOf(plan, printers);
  // Brings stored values into the range that the fields accept: a gap of 9 mm becomes 6.
  const now = labels.settings(printer);
  // Reads the form as it stands. Form data is text, so "203" has to become 203, and the gap goes
  // through `amountIn` before it is a number.
  const chosen = (form: HTMLFormElement) => {
    const fields = Object.fromEntries(new FormData(form)) as Partial<PrinterDevice>;
    const label_gap_mm = Number(amountIn(fieldIn(form, 'label_gap_mm')));
    return labels.settings({ ...fields, label_dpi: Number(fields.label_dpi), label_gap_mm });
  };
  // The key, such as "60x40", is what gets saved; the label with its dimensions is only shown.
  const sizes = labels.SIZES.map(({ key, width_mm, height_mm }) => ({
    value: key,
    label: `${width_mm} × ${height_mm} mm`,
  }));
  const languages = labels.LANGUAGES.map(language => ({
    value: language,
    label: language === 'system' ? tr('System / manufacturer driver') : language.toUpperCase(),
  }));

  formDialog(main, {
    title: tr('Sticker printer setup'),
    wide: true,
    submit: tr('Save sticker settings'),
    body: html`<p class="note"><strong data-no-translate>${printer.name} · ${printer.type}</strong><br>${tr('Connection details stay unchanged. Match the language and DPI to the printer manual; ESC/POS has no gap-sensor control.')}</p>
      <div class="sticker-form"><div>
        ${raw(choiceField({ name: 'label_size', label: tr('Sticker size'), value: now.label_size }, sizes))}
        ${raw(selectField({ name: 'printer_language', label: tr('Printer language'), value: now.printer_language }, languages))}
        <div class="field-pair">
          ${raw(
            choiceField(
              { name: 'label_dpi', label: 'DPI', value: now.label_dpi },
              [203, 300].map(dpi => ({ value: dpi, label: String(dpi) })),
            ),
          )}
          ${raw(decimalField({ name: 'label_gap_mm', label: tr('Label gap (mm)'), value: now.label_gap_mm, required: true, min: 0, max: 6, more: html`step="0.1"` }))}
        </div>
      </div><div class="sticker-preview" data-no-translate></div></div>
      <p class="quiet">${tr('Printing is price-free. Long details wrap to fit; if they cannot fit legibly, choose a larger sticker. Transport support does not guarantee compatibility with every proprietary printer.')}</p>`,
    bind(form) {
      const preview = form.querySelector('.sticker-preview')!;
      // Goes through `chosen`, so the preview is drawn with the same settings that a save at that
      // moment would write.
      const show = () => draw(preview, labels.svg(SAMPLE, chosen(form)).svg);
      // Input events bubble, so one listener on the form serves all its fields. The call after it
      // draws the first preview before anything has been changed.
      form.addEventListener('input', show);
      show();
    },
    // A refused save comes back as false with its message given to `onError`. Throwing that
    // message makes the dialog show it and keep the form for another try.
    async save(form) {
      const stickers = chosen(form);
      let problem = '';
      const saved = await main.saveCashierSettings({
        notify: false,
        // Changes the printers handed over at saving time, not the ones read when the dialog
        // opened, so that other settings in them are kept.
        updatePrinters: newest => setStickers(newest, printer.id, stickers),
        onError(message) {
          problem = message;
        },
      });
      if (!saved) throw new Error(problem);
    },
    saved() {
      main.toast('Sticker settings saved.');
      void main.renderCashierSettings();
    },
  });
}

/** Every plan that prints on this printer prints on the same stickers. */
function setStickers(printers: OutletPrinters, printerId: string, stickers: Partial<PrinterDevice>): void {
  // Copies a matching row with the sticker values laid over it and passes other rows on untouched.
  // A missing list becomes an empty one.
  const changed = <Row extends PrinterDevice>(rows: Row[] = [], idOf: (row: Row) => string) =>
    rows.map(row => (idOf(row) === printerId ? { ...row, ...stickers } : row));
  // Devices go by their own id, while plans go by `printer_id`, or by their own id where they have
  // none. For printer "cups", the device "cups" changes, and so does a kitchen plan "bar" whose
  // `printer_id` is "cups".
  printers.devices = changed(printers.devices, ({ id }) => id);
  for (const list of ['lobby', 'kitchen', 'label'] as const)
    printers[list] = changed(printers[list], ({ id, printer_id }) => printer_id || id);
}
