/*
 * Holds back a form whose range is too long and says why at its end. One listener on the page
 * checks at submit, another takes the message away once the input fits; both read the fields
 * afresh through rangeExceeds.
 */
import { exceeds, message } from '../../shared/time/date-range-limit';

const ERROR = '[data-filter-range-error]';

/** Keeps every form of the page with a "from" and a "to" from asking for more days than reports can cover. */
export function install(page: Document): void {
  page.addEventListener(
    'submit',
    event => {
      const form = event.target as HTMLFormElement;
      if (!rangeExceeds(form)) return;
      event.preventDefault();
      // Capturing at the page comes before the form's own listeners, so stopping here also keeps a
      // script from sending the form itself.
      event.stopImmediatePropagation();
      showError(form);
    },
    true,
  );
  page.addEventListener(
    'input',
    event => {
      const form = (event.target as HTMLInputElement).form;
      const error = form?.querySelector(ERROR);
      if (form && error && !rangeExceeds(form)) error.remove();
    },
    true,
  );
}

function rangeExceeds(form: HTMLFormElement): boolean {
  const [from, to] = ['from', 'to'].map(name => form.elements.namedItem(name));
  // A form without both fields passes, and so does a range for which exceeds is false, such as a
  // reversed one.
  return !!from && !!to && 'value' in from && 'value' in to && exceeds(String(from.value), String(to.value));
}

function showError(form: HTMLFormElement): void {
  let error = form.querySelector<HTMLElement>(ERROR);
  if (!error) {
    error = form.ownerDocument.createElement('p');
    error.className = 'permission-note full';
    error.setAttribute('data-filter-range-error', '');
    error.setAttribute('data-no-translate', '');
    error.setAttribute('role', 'alert');
    form.append(error);
  }
  error.textContent = message(globalThis.VezERIR18a?.lang ?? 'en');
  error.scrollIntoView({ block: 'nearest' });
}
