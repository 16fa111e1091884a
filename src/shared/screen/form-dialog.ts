import type { DialogOptions } from '../../shell/dialogs/dialogs';
import { html, type Markup, nodesOf, raw } from '../page/html';
import { isOutdated, leavesPageOld } from '../requests/refusal';
import { complaintAbout, type FormField, isWrong } from './field-complaint';
import { bindFields, clearFieldError, showFieldError } from './fields';
import { ask, lockControls } from './layer';
import { dialogRoot, leaveChanges } from './leaving';
import type { Services } from './services';

/** What stops a save before anything is sent: a text for the whole form, or one that belongs to a field. */
export type Complaint = string | { field: string; message: string };

/** How what the form shows is deleted, after a question. */
export interface Deletion {
  label: string;
  /** What is in use can't be deleted. */
  disabled?: boolean;
  question: { title: string; text?: string; yes?: string; no?: string };
  send: () => Promise<unknown>;
  /** After the dialog has closed. */
  deleted: () => unknown;
}

interface Dialog<Result> {
  title: string;
  subtitle?: string;
  subtitleIsName?: boolean;
  body: Markup;
  /** The button's text, and what it says while the request runs. */
  submit: string;
  busy?: string;
  /** In place of "Cancel"; false leaves × to close it. */
  cancel?: string | false;
  /** Its button stands at the left of the others. */
  deletion?: Deletion | false | undefined;
  /** Stands at the left of the buttons as well. */
  aside?: Markup;
  wide?: boolean;
  /** Labels stand at the left of their fields, where there is room. */
  beside?: boolean;
  drawer?: boolean;
  id?: string;
  bind?: (form: HTMLFormElement) => void;
  /** Whether a field's fault stops the save; every one does, unless told otherwise. */
  concerns?: (field: FormField) => boolean;
  check?: (form: HTMLFormElement) => Complaint | null | undefined;
  /** After the dialog has closed. */
  saved?: (result: Result) => void;
  /** After "Cancel" has closed the dialog. */
  cancelled?: () => void;
  /** After the dialog has closed in any way. */
  onClose?: () => void;
  /** Some of it may be saved, whatever the failure says. */
  isHalfSaved?: () => boolean;
  /** In place of the page's own: reads what is below anew, also when no answer came. */
  showAnew?: () => unknown;
  /** Changes of the form that wait outside its fields: closing asks about them, too. */
  draft?: (form: HTMLFormElement) => ReturnType<NonNullable<DialogOptions['draft']>>;
}

interface Saving<Result> {
  /** Sends what was typed, which it reads at once: the fields are off while it runs. A failure is told in the dialog, which stays as it is. */
  save: (form: HTMLFormElement) => Promise<Result>;
}

interface Saver<Result> {
  /** Called once, after `bind`: makes what saves a record (`recordSaver`). */
  saver: (form: HTMLFormElement) => Saving<Result>['save'];
}

export type FormDialog<Result> = Dialog<Result> & (Saving<Result> | Saver<Result>);

type Page = Pick<Services, 'modal' | 'closeModal' | 'tr'> & Partial<Pick<Services, 'showAnew'>>;

/** Dialogs over a page that may be old: whoever closes them to look finds what is there now. */
const overOldPage = new WeakSet<Element>();

/** The page's dialog with a form in it: one save at a time, and nothing that was typed is lost by a failure. */
export function formDialog<Result>(page: Page, options: FormDialog<Result>): HTMLFormElement {
  const { tr } = page;
  const { deletion, showAnew = page.showAnew } = options;
  const { hash } = location;
  const id = options.id ?? 'dialog-form';
  page.modal({
    title: options.title,
    ...(options.subtitle === undefined ? {} : { subtitle: options.subtitle }),
    ...(options.subtitleIsName ? { subtitleIsName: true } : {}),
    ...(options.wide ? { wide: true } : {}),
    ...(options.drawer ? { drawer: true } : {}),
    onClose() {
      options.onClose?.();
      const isOld = overOldPage.has(dialog) || options.isHalfSaved?.();
      // What was there stays when it can't be read.
      if (isOld && location.hash === hash) void (async () => showAnew?.())().catch(() => undefined);
    },
    ...(options.draft ? { draft: () => options.draft!(document.getElementById(id) as HTMLFormElement) } : {}),
    body: html`<form id="${id}" class="form${options.beside && ' beside'}" novalidate data-tells-faults>${raw(options.body)}</form>`,
    footer: html`${raw(deletion && html`<button type="button" class="button danger" data-delete${deletion.disabled && ' disabled'}>${deletion.label}</button>`)}${raw(options.aside)}
      <p class="form-failure" role="alert" hidden></p>
      ${raw(unsavedMark(tr))}
      ${raw(options.cancel !== false && html`<button type="button" class="button modal-cancel" data-form-cancel>${options.cancel ?? tr('Cancel')}</button>`)}
      <button type="submit" form="${id}" class="button primary">${options.submit}</button>`,
  });
  const form = document.getElementById(id) as HTMLFormElement;
  const dialog = form.closest('.modal') ?? form;
  const cancel = () => {
    page.closeModal();
    options.cancelled?.();
  };
  dialog
    .querySelector('[data-form-cancel]')
    ?.addEventListener('click', () => leaveChanges(watchedPart(dialog), tr, cancel));
  if (deletion)
    dialog.querySelector('[data-delete]')!.addEventListener('click', () => void deleteShown(dialog, deletion, page));
  bindFields(form);
  options.bind?.(form);
  const save = 'saver' in options ? options.saver(form) : options.save;
  tellUnsaved(dialog);
  // What is wrong with a field goes with the field's own next key.
  for (const change of ['input', 'change']) form.addEventListener(change, () => showFailureLine(dialog));
  form.addEventListener('submit', event => {
    event.preventDefault();
    void submitForm(dialog, form, { ...options, save }, page);
  });
  return form;
}

const watchedPart = (dialog: Element): Element => dialog.closest('.modal-backdrop') ?? dialog;

async function submitForm<Result>(
  dialog: Element,
  form: HTMLFormElement,
  { busy, concerns, check, save, saved, showAnew }: Dialog<Result> & Saving<Result>,
  { tr, closeModal }: Page,
): Promise<void> {
  if (dialog.getAttribute('aria-busy')) return;
  showFailure(dialog);
  const wrong = fieldsIn(form).find(field => isWrong(field) && (concerns?.(field) ?? true));
  if (wrong) {
    complainAt(wrong, complaintAbout(wrong, tr));
    return;
  }
  const complaint = check?.(form);
  if (complaint) {
    complain(dialog, form, complaint);
    return;
  }
  const button = dialog.querySelector<HTMLButtonElement>('[type="submit"]');
  const label = button?.textContent ?? '';
  // FormData leaves out what is disabled: the request is made first, in the same turn.
  const request = save(form);
  const unlock = lockControls(dialog);
  if (button && busy) button.textContent = busy;
  try {
    const result = await request;
    overOldPage.delete(dialog);
    if (form.isConnected) closeModal();
    saved?.(result);
  } catch (failure) {
    // Without an answer, the page below couldn't be read either, and would give way to an error.
    if (showAnew ? leavesPageOld(failure) : isOutdated(failure)) overOldPage.add(dialog);
    unlock();
    if (button) button.textContent = label;
    showFailure(dialog, tr((failure as Error).message));
    if (isSignedOut(failure)) dialog.querySelector('.form-failure')?.append(nodesOf(signInLink(tr)));
  }
}

export const isSignedOut = (failure: unknown): boolean => (failure as { status?: number }).status === 401;

/** In a tab of its own, so that what was typed stays here and can be saved afterwards. */
export function signInLink(tr: Page['tr']): Markup {
  return html` <a href="${location.pathname}" target="_blank" rel="noopener" data-sign-in>${tr('Sign in')}</a>`;
}

async function deleteShown(
  dialog: Element,
  { question, send, deleted }: Deletion,
  { tr, closeModal }: Page,
): Promise<void> {
  const agreed = await ask({ host: dialogRoot(), tr, yes: tr('Delete'), danger: true, ...question });
  if (!agreed || !dialog.isConnected || !(await whileLocked(dialog, tr, send))) return;
  if (dialog.isConnected) closeModal();
  deleted();
}

/** One request at a time. A failure is told in the dialog, which stays; then the answer is false. */
export async function whileLocked(dialog: Element, tr: Services['tr'], work: () => Promise<unknown>): Promise<boolean> {
  showFailure(dialog);
  const unlock = lockControls(dialog);
  try {
    await work();
    return true;
  } catch (failure) {
    if (isOutdated(failure)) overOldPage.add(dialog);
    unlock();
    showFailure(dialog, tr((failure as Error).message));
    return false;
  }
}

/** The first field that is wrong. The browser's own notices would speak the device's language. */
export function wrongField(form: HTMLFormElement, tr: Services['tr']): Exclude<Complaint, string> | null {
  const field = fieldsIn(form).find(isWrong);
  return field ? { field: field.name, message: complaintAbout(field, tr) } : null;
}

function fieldsIn(form: HTMLFormElement): FormField[] {
  return [...form.elements].filter(element => element.matches('input, select, textarea')) as FormField[];
}

/** Brings the field into view: whatever keeps it from sight hears of it first. */
function complainAt(field: FormField, message: string): void {
  for (let around = field.closest('details'); around; around = around.parentElement?.closest('details') ?? null)
    around.open = true;
  field.checkValidity();
  showFieldError(field, message);
  // The message below it as well.
  field.closest('label, td')?.scrollIntoView({ block: 'nearest' });
}

function complain(dialog: Element, form: HTMLFormElement, complaint: Complaint): void {
  if (typeof complaint === 'string') {
    showFailure(dialog, complaint);
    return;
  }
  const field = form.elements.namedItem(complaint.field);
  if (field instanceof HTMLElement) complainAt(field as FormField, complaint.message);
  else showFailure(dialog, complaint.message);
}

/** What stands beside the button while something differs from what was saved; `tellUnsaved` shows and hides it. */
export function unsavedMark(tr: Services['tr']): Markup {
  return html`<p class="unsaved" role="status" hidden>${tr('Unsaved changes')}</p>`;
}

export function tellUnsaved(dialog: Element): void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  // A press may take a row away.
  for (const change of ['input', 'change', 'click'])
    dialog.addEventListener(change, () => {
      // A large form takes a while to compare: the next key comes first.
      clearTimeout(waiting);
      waiting = setTimeout(() => markUnsaved(dialog), 100);
    });
}

function markUnsaved(dialog: Element): void {
  const mark = dialog.querySelector<HTMLElement>('.unsaved');
  if (mark) mark.hidden = !globalThis.NalvoModalExit?.hasChanges(watchedPart(dialog));
}

/** Shows a message above the dialog's buttons; none hides it. */
export function showFailure(dialog: Element, message?: string): void {
  showFailureLine(dialog, message);
  if (!message) for (const field of dialog.querySelectorAll<HTMLElement>('[aria-invalid]')) clearFieldError(field);
}

function showFailureLine(dialog: Element, message = ''): void {
  const line = dialog.querySelector<HTMLElement>('.form-failure');
  if (!line) return;
  line.textContent = message;
  line.hidden = !message;
}
