import { $ } from '../../consoles/shell/markup';

/** A dialog of the migration centre: its close button, its details and its title are named after it. */
export type Sheet = 'migration-go-live' | 'migration-accounts' | 'migration-activation';

export function sheetOf(name: Sheet): HTMLDialogElement {
  return $<HTMLDialogElement>(`#${name}-dialog`)!;
}

export function showSheet(name: Sheet): void {
  const dialog = sheetOf(name);
  if (!dialog.open) dialog.showModal();
}

/** Whatever closes the dialog, `forget` takes its secrets off the page. */
export function bindSheet(name: Sheet, forget: () => void, closesBeside = true): void {
  const dialog = sheetOf(name);
  $(`#close-${name}`)!.addEventListener('click', () => dialog.close());
  // A selection that ends beside the dialog is no press there.
  let beganBeside = false;
  dialog.addEventListener('pointerdown', ({ target }) => {
    beganBeside = target === dialog;
  });
  dialog.addEventListener('click', ({ target }) => {
    if (closesBeside && beganBeside && target === dialog) dialog.close();
  });
  // The event comes late: the dialog may be open again, for another run.
  dialog.addEventListener('close', () => !dialog.open && forget());
}
