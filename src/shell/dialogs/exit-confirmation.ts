/*
 * Puts one yes-or-no question in a native modal dialog and reports only a "Yes" to its caller. The
 * module's `answer` callback doubles as the flag that a question is open, and each way of ending
 * one, from the buttons to Escape, goes through it. It clears itself before anything else, so a
 * question is answered once at most.
 */
import { dropDoubleTap } from '../../shared/page/double-tap';
import { draw, html } from '../../shared/page/html';

interface ExitQuestion {
  tr?: (text: string) => string;
  /** Runs after "Yes". */
  onConfirm?: () => void;
}

let answer: ((confirmed: boolean) => void) | undefined;

/** Asks before unsaved changes are thrown away. */
export function open({ tr = text => text, onConfirm }: ExitQuestion = {}): void {
  // A second call while a question is open is dropped together with its `onConfirm`.
  if (answer) return;
  const focused = document.activeElement as HTMLElement | null;
  const dialog = document.createElement('dialog');
  dialog.className = 'backoffice-modal-exit-confirm';
  dialog.setAttribute('role', 'alertdialog');
  dialog.setAttribute('aria-modal', 'true');
  dialog.setAttribute('aria-labelledby', 'modal-exit-title');
  dialog.setAttribute('aria-describedby', 'modal-exit-text');
  draw(
    dialog,
    html`<h2 id="modal-exit-title">${tr('Are you sure you want to exit?')}</h2>
      <p id="modal-exit-text">${tr('Any unsaved changes in this window will be lost.')}</p>
      <footer>
        <button type="button" class="button secondary" data-exit="no">${tr('No')}</button>
        <button type="button" class="button primary" data-exit="yes">${tr('Yes')}</button>
      </footer>`,
  );

  answer = confirmed => {
    // Cleared first, so that `onConfirm` may open the next question.
    answer = undefined;
    dialog.remove();
    dropDoubleTap();
    if (confirmed) onConfirm?.();
    else if (focused?.isConnected) focused.focus({ preventScroll: true });
  };
  dialog.addEventListener('click', event => {
    const choice = (event.target as Element).closest<HTMLElement>('[data-exit]')?.dataset['exit'];
    // A press on the dialog's own padding also has the dialog as its target; only the coordinates
    // tell it from the backdrop.
    if (choice) answer?.(choice === 'yes');
    else if (event.target === dialog && isOutside(event, dialog)) dismiss();
  });
  dialog.addEventListener('keydown', event => {
    event.stopPropagation();
    if (event.key !== 'Escape') return;
    event.preventDefault();
    dismiss();
  });
  // The browser's own closing would leave the element in the page and `answer` set, which would
  // block later questions.
  dialog.addEventListener('cancel', event => {
    event.preventDefault();
    dismiss();
  });

  document.body.append(dialog);
  dialog.showModal();
  dropDoubleTap();
  dialog.querySelector<HTMLElement>('[data-exit="no"]')?.focus();
}

/** A press on the backdrop reaches the dialog element itself, but lies beside its box. */
function isOutside({ clientX, clientY }: MouseEvent, dialog: Element): boolean {
  const { left, right, top, bottom } = dialog.getBoundingClientRect();
  // The edges count as inside: with `right` at 500, a press at 500 stays and one at 501 dismisses.
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}

/** Ends an open question as "No". */
export function dismiss(): void {
  answer?.(false);
}

export function isOpen(): boolean {
  return !!answer;
}
