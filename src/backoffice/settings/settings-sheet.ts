import { bindFields, showFieldError } from '../../shared/screen/fields';
import { wrongField } from '../../shared/screen/form-dialog';
import { lockControls } from '../../shared/screen/layer';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

/**
 * Makes a page of settings with one button at its end work. Whoever may not change them sees them without the button.
 * A failure leaves what was typed; `save` reads the form at once and draws the page anew.
 */
export function bindSheet(
  form: HTMLFormElement,
  mayChange: boolean,
  save: (form: HTMLFormElement) => Promise<unknown>,
): void {
  bindFields(form);
  if (!mayChange) {
    lockControls(form);
    form.removeAttribute('aria-busy');
    form.querySelector('footer')?.remove();
    return;
  }
  form.addEventListener('submit', event => {
    event.preventDefault();
    if (!form.getAttribute('aria-busy')) void submit(form, save);
  });
}

async function submit(form: HTMLFormElement, save: (form: HTMLFormElement) => Promise<unknown>): Promise<void> {
  const complaint = wrongField(form, tr);
  if (complaint) {
    showFieldError(form.elements.namedItem(complaint.field) as HTMLElement, complaint.message);
    return;
  }
  const button = $<HTMLButtonElement>('[type="submit"]', form)!;
  const label = button.textContent;
  const request = save(form);
  const unlock = lockControls(form);
  button.textContent = tr('Saving…');
  try {
    await request;
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  unlock();
  button.textContent = label;
}
