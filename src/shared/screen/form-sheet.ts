import { nodesOf } from '../page/html';
import { complaintAbout, type FormField, isWrong } from './field-complaint';
import { bindFields, showFieldError } from './fields';
import { isSignedOut, signInLink, tellUnsaved, unsavedMark } from './form-dialog';
import { lockControls } from './layer';
import type { Services } from './services';

/** Says beside a sheet's button that something isn't saved yet. Whoever goes elsewhere is asked first. */
export function watchSheet(form: HTMLFormElement, tr: Services['tr']): void {
  form.dataset['sheetAddress'] = location.hash;
  form.querySelector('footer [type="submit"]')?.before(nodesOf(unsavedMark(tr)));
  globalThis.NalvoModalExit?.watch(form);
  tellUnsaved(form);
}

/** Sheets with something that isn't saved. */
export function unsavedSheets(): HTMLFormElement[] {
  const sheets = [...document.querySelectorAll<HTMLFormElement>('[data-sheet-address]')];
  return sheets.filter(sheet => globalThis.NalvoModalExit?.hasChanges(sheet));
}

const saved = new WeakSet<HTMLFormElement>();

/** What stands in a sheet counts as saved as soon as the service has answered, whatever is still read after that. */
export function sheetIsSaved(form: HTMLFormElement): void {
  saved.add(form);
  globalThis.NalvoModalExit?.markClean(form);
  const mark = form.querySelector<HTMLElement>('.unsaved');
  if (mark) mark.hidden = true;
}

type Save = (form: HTMLFormElement) => Promise<unknown>;

/**
 * Makes a page of settings with one button at its end work. Whoever may not change them sees them without the button.
 * A failure leaves what was typed; `save` reads the form at once and draws the page anew. `reveal` shows the part in which
 * a wrong field stands.
 */
export function bindFormSheet(
  { tr, toast }: Pick<Services, 'tr' | 'toast'>,
  form: HTMLFormElement,
  mayChange: boolean,
  save: Save,
  reveal?: (field: FormField) => void,
): void {
  bindFields(form);
  if (!mayChange) {
    lockControls(form);
    form.removeAttribute('aria-busy');
    form.querySelector('footer')?.remove();
    return;
  }
  watchSheet(form, tr);
  const submit = async () => {
    const button = form.querySelector<HTMLButtonElement>('[type="submit"]')!;
    const label = button.textContent;
    saved.delete(form);
    form.querySelector('[data-sign-in]')?.remove();
    const request = save(form);
    const unlock = lockControls(form);
    button.textContent = tr('Saving…');
    try {
      await request;
      sheetIsSaved(form);
    } catch (failure) {
      // What could not be read afterwards would sound as if it weren't saved.
      if (!saved.has(form)) {
        toast((failure as Error).message, 'error');
        if (isSignedOut(failure)) button.before(nodesOf(signInLink(tr)));
      }
    }
    unlock();
    button.textContent = label;
  };
  form.addEventListener('submit', event => {
    event.preventDefault();
    if (form.getAttribute('aria-busy')) return;
    const fields = [...form.elements].filter(element => element.matches('input, select, textarea')) as FormField[];
    const wrong = fields.find(isWrong);
    if (!wrong) {
      void submit();
      return;
    }
    reveal?.(wrong);
    showFieldError(wrong, complaintAbout(wrong, tr));
  });
}
