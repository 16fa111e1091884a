/*
 * Opens a dialog whose confirm button works only once the box about the paper is ticked. `modal`
 * has to put its content on the page at once, because the fields are looked up right after it. The
 * outcome hangs on the promise of `retry`: when it is fulfilled the dialog closes, and when it is
 * rejected the message appears as a toast and the dialog stays for another try.
 */
import { html } from '../../shared/page/html';
import { orderName, type PrintTask } from './print-task-rows';
import type { PrintTasksContext } from './print-tasks-context';

/** Has somebody look at the paper before `retry` prints a job again, which may double tickets. Closes once it did. */
export function askBeforeRetry(
  task: PrintTask,
  { modal, closeModal, toast }: PrintTasksContext,
  t: (text: string) => string,
  retry: () => Promise<void>,
): void {
  modal({
    title: t('Review before retrying'),
    subtitle: orderName(task),
    body: html`<p class="note warn">${t('A failed or interrupted send may already have printed some pages. Retrying can duplicate tickets. Server jobs skip outputs already marked sent; this POS repeats the selected ticket.')}</p>
      <label class="paper-checked"><input type="checkbox" id="print-paper-checked"><span>${t('I checked the paper output and want to retry.')}</span></label>`,
    footer: html`<button type="button" class="button" id="cancel-print-retry">${t('Cancel')}</button>
      <button type="button" class="button primary" id="confirm-print-retry" disabled>${t('Confirm retry')}</button>`,
  });
  const checked = document.querySelector<HTMLInputElement>('#print-paper-checked')!;
  const confirm = document.querySelector<HTMLButtonElement>('#confirm-print-retry')!;
  document.querySelector('#cancel-print-retry')!.addEventListener('click', () => closeModal());
  checked.addEventListener('change', () => {
    confirm.disabled = !checked.checked;
  });
  confirm.addEventListener('click', async () => {
    // Set before the wait, so a double click runs `retry` only once.
    confirm.disabled = true;
    try {
      await retry();
      // The dialog may have been closed during the wait and another one opened. Closing only while
      // this button is still on the page leaves the other one alone.
      if (confirm.isConnected) closeModal();
    } catch (failure) {
      toast((failure as Error).message, 'error');
      confirm.disabled = false;
    }
  });
}
