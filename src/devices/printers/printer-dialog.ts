/*
 * Gives the printer dialogs one frame: a form, a status line and the buttons in the footer. On
 * submit the fields are checked, `prepare` turns the form into a PrinterSave or an error, and
 * store() writes it, on this register or for the outlet. After a success the dialog stays open
 * with its fields locked, and the save button becomes "Done", which closes it. The remaining
 * functions draw or read fields that dialogs have in common.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { OutletPrinters, PaperWidth, PrinterDevice } from '../../shared/records';
import { complaintAbout, type FormField, isWrong } from '../../shared/screen/field-complaint';
import { bindFields, clearFieldError, labelled, showFieldError, switchField } from '../../shared/screen/fields';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { saveCashierSettings } from '../settings-autosave';
import { thermalPaperWidthOptions } from '../thermal-paper-widths';
import type { Rerender } from './printer-destination';

/** What a dialog wants saved: for the outlet, or on this register only. */
export interface PrinterSave {
  /** Changes the newest printers of the outlet. */
  update?: (printers: OutletPrinters) => void;
  /**
   * Takes precedence: when it is given, `update` isn't run. Throwing counts as a failed save.
   */
  saveLocal?: () => void;
  /**
   * Given in English, as the status line translates it; without it a general message appears.
   */
  success?: string;
  /** Stores how this tablet reaches the printer, once the outlet has it. */
  afterSave?: (storeId: number | null) => void;
}

export interface PrinterDialog {
  title: string;
  subtitle: string;
  /** Columns of the form. */
  body: Markup;
  save: string;
  /**
   * Called with false after a successful save; null when there is nothing to redraw.
   */
  rerender: Rerender | null;
  narrow?: boolean;
  bind?: (form: HTMLFormElement) => void;
  /** Prints a page, and answers what to say then. */
  test?: () => Promise<string>;
  /**
   * Runs once the fields have passed their checks and before they are locked. The order matters,
   * because FormData leaves out disabled fields. An answer with `error` is shown in the status
   * line and nothing is saved.
   */
  prepare: (form: HTMLFormElement) => PrinterSave | { error: string };
}

export type StatusTone = '' | 'busy' | 'success' | 'error' | 'empty';

/** A line that tells how something stands; it is there before it says something, so that it is read out. */
export function statusLine(text = '', tone: StatusTone = ''): Markup {
  return html`<p class="printer-status" role="status" data-tone="${tone}">${tr(text)}</p>`;
}

export function setPrinterDialogStatus(
  line: HTMLElement | null,
  message: string,
  tone: StatusTone = '',
  detail?: string,
): void {
  // Callers may pass a line that wasn't found; then nothing happens.
  if (!line) return;
  line.dataset['tone'] = tone;
  // Message and detail are translated apart and joined by a space, so a detail without a
  // translation doesn't spoil that of the message.
  line.textContent = [tr(message), detail && tr(detail)].filter(Boolean).join(' ');
}

/** The dialog of every kind of printer: its fields, a test page, and a save that tells here how it went. */
export function openPrinterDialog(dialog: PrinterDialog): HTMLFormElement {
  // The save button stands in the footer, outside the form; its attribute form="printer-form" is
  // what makes it submit.
  modal({
    title: dialog.title,
    subtitle: dialog.subtitle,
    wide: !dialog.narrow,
    body: html`<form id="printer-form" class="printer-form${dialog.narrow && ' narrow'}" novalidate>${raw(dialog.body)}</form>`,
    footer: html`${raw(statusLine())}
      <button type="button" class="button" id="printer-cancel">${tr('Cancel')}</button>
      ${raw(dialog.test && html`<button type="button" class="button" id="printer-test">${tr('Print test page')}</button>`)}
      <button type="submit" form="printer-form" class="button primary" id="printer-save">${tr(dialog.save)}</button>`,
  });
  const form = $<HTMLFormElement>('#printer-form')!;
  bindFields(form);
  bindPrinterDialogActions(form, dialog);
  dialog.bind?.(form);
  return form;
}

function bindPrinterDialogActions(form: HTMLFormElement, { test, prepare, rerender }: PrinterDialog): void {
  // Footer buttons and status line lie outside the form, so they are looked up from the modal
  // around it.
  const frame = form.closest<HTMLElement>('.modal')!;
  const button = (id: string) => $<HTMLButtonElement>(`#printer-${id}`, frame);
  // Only the test button may be missing: it is drawn just for dialogs that have a `test`, which is
  // also why its handler can call `test!`.
  const [cancel, testButton, saveButton] = [button('cancel')!, button('test'), button('save')!];
  const line = $('.modal-foot .printer-status', frame)!;
  const tell = (message: string, tone: StatusTone, detail?: string) =>
    setPrinterDialogStatus(line, message, tone, detail);
  const isReady = () => {
    const wrong = markWrongFields(form);
    if (wrong) tell('Check the highlighted printer fields.', 'error');
    return !wrong;
  };
  // Once set, the next submit closes the dialog instead of saving again.
  let done = false;

  cancel.addEventListener('click', () => closeModal());
  testButton?.addEventListener('click', async () => {
    if (!isReady()) return;
    // The test reads the fields.
    const unlock = lockDialog(frame, BUTTONS);
    tell('Sending test page…', 'busy');
    try {
      tell(await test!(), 'success');
    } catch (failure) {
      tell('Could not print the test page.', 'error', (failure as Error).message);
    }
    unlock();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // The disabled save button doubles as the sign that a test or save is running, so a submit
    // that arrives meanwhile starts nothing.
    if (done) closeModal();
    else if (!saveButton.disabled) void save();
  });

  async function save(): Promise<void> {
    if (!isReady()) return;
    const prepared = prepare(form);
    if ('error' in prepared) {
      tell(prepared.error, 'error');
      return;
    }
    // Kept from before the wait, as the user may change outlets while the save runs.
    const { storeId } = state;
    // Locks the fields too, unlike the test, so that the form can't drift from the values already
    // prepared. Cancel stays usable.
    const unlock = lockDialog(frame);
    tell('Saving printer settings…', 'busy');
    const failure = await store(prepared);
    if (failure !== undefined) {
      // The dialog may have been closed during the save. Its line is then out of the page, and a
      // toast carries the failure instead.
      if (line.isConnected) tell('Could not save printer settings. Try again.', 'error', failure);
      else toast(failure, 'error');
      unlock();
      return;
    }
    tell(prepared.success ?? 'Printer settings saved.', 'success');
    // The main save has succeeded by now, so a failure here only changes the message; the dialog
    // still ends as done.
    try {
      prepared.afterSave?.(storeId);
    } catch (problem) {
      const message = 'Settings saved for the outlet. This POS could not save its printer connection.';
      tell(message, 'error', (problem as Error).message);
    }
    // The lock is deliberately not undone from here on: only the save button is enabled again, now
    // as "Done".
    done = true;
    globalThis.NalvoModalExit?.markClean(form);
    cancel.hidden = true;
    if (testButton) testButton.hidden = true;
    saveButton.textContent = tr('Done');
    saveButton.disabled = false;
    // After a change of outlet the view belongs to another one and isn't redrawn from here.
    if (state.storeId === storeId) await rerender?.(false);
  }
}

/** What went wrong, or nothing. */
async function store({ saveLocal, update }: PrinterSave): Promise<string | undefined> {
  // Collects failures from both ways, a message through onError and a thrown error. The caller
  // compares with undefined, so even an empty message counts as a failure.
  let problem: string | undefined;
  try {
    if (saveLocal) saveLocal();
    else
      await saveCashierSettings({
        ...(update && { updatePrinters: update }),
        notify: false,
        onError: message => {
          problem = message;
        },
      });
  } catch (failure) {
    problem = (failure as Error).message;
  }
  return problem;
}

/** Marks what can't be saved, and puts the caret into the first such field. */
function markWrongFields(form: HTMLFormElement): boolean {
  // Marks from the last attempt go first, so that a corrected field doesn't stay marked.
  for (const field of $$('[aria-invalid]', form)) clearFieldError(field);
  const fields = $$<FormField>('input, select, textarea', form).filter(isWrong);
  // Goes backwards so that the first wrong field is handled last and keeps the caret: with the
  // second and fifth wrong, the fifth is marked, then the second.
  for (const field of fields.reverse()) showFieldError(field, complaintAbout(field, tr));
  return fields.length > 0;
}

/**
 * Enough for a test, which must leave the inputs enabled to read them. Cancel isn't in the list.
 */
const BUTTONS = ['#printer-form button', '#printer-test', '#printer-save'];
const CONTROLS = [...BUTTONS, ...['input', 'select', 'textarea'].map(field => `#printer-form ${field}`)];

/** All but the ways out. */
function lockDialog(frame: HTMLElement, locked = CONTROLS): () => void {
  const controls = $$<HTMLButtonElement>(locked.join(), frame);
  // Remembers just the controls that were enabled, so that unlocking doesn't enable one that was
  // disabled for another reason.
  const usable = controls.filter(control => !control.disabled);
  for (const control of usable) control.disabled = true;
  return () => {
    for (const control of usable) control.disabled = false;
  };
}

export function paperWidthField(width: PaperWidth | undefined, hint?: string): Markup {
  return labelled(
    tr('Paper width'),
    html`<span class="field"><select name="paper_width">${raw(thermalPaperWidthOptions(width))}</select></span>`,
    hint,
  );
}

/** What a field is called, when it may stay empty. */
export function optionalField(label: string, control: Markup, hint?: string): Markup {
  return html`<label class="labelled-field"><span>${tr(label)} <i>${tr('Optional')}</i></span><span class="field">${raw(control)}</span>${raw(hint && html`<small>${tr(hint)}</small>`)}</label>`;
}

export function printerSoundField(on: PrinterDevice['sound_after_print']): Markup {
  // A printer without a saved value starts with the sound off.
  return switchField({
    name: 'sound_after_print',
    label: tr('Printer sound after printing'),
    hint: tr(
      "Use the printer's built-in buzzer after the entire print job. This never uses the POS speaker and requires a compatible direct ESC/POS printer.",
    ),
    on: !!on,
  });
}

/** What all dialogs ask of a printer. */
export function commonValues(
  form: HTMLFormElement,
): Required<Pick<PrinterDevice, 'name' | 'paper_width' | 'sound_after_print'>> {
  // Must be read while the fields are enabled. A switch that is off is absent from FormData, hence
  // `has`; a missing or empty width becomes "58", and a name of blanks alone becomes empty.
  const fields = new FormData(form);
  return {
    name: String(fields.get('name') ?? '').trim(),
    paper_width: (fields.get('paper_width') as PaperWidth | null) || '58',
    sound_after_print: fields.has('sound_after_print'),
  };
}
