/*
 * Decides which buttons work, from the studio's state, and locks the whole form while an export
 * runs. Locking notes how each control was, and unlocking puts that back.
 */
import { NO_OUTLET } from './screen';
import { type Control, part, type Studio, write } from './studio';

/** Lets somebody press what can work now. */
export function buttons(studio: Studio): void {
  const { active, source, currentId, previewOkay, busy, selected, mode } = studio;
  const isReady = active && !!source && currentId !== null && previewOkay && !busy;
  for (const format of ['png', 'jpeg']) part<HTMLButtonElement>(studio, format).disabled = !isReady;
  part<HTMLButtonElement>(studio, 'zip').disabled = !source || !selected.size || busy;
  const tables = `${selected.size} selected · ${source?.tables.length} tables`;
  write(studio, 'count', !source ? NO_OUTLET : mode === 'tables' ? tables : 'Customer ordering link');
}

/** While an export runs, only "Cancel batch" can be pressed; then everything is as it was. */
export function setBusy(studio: Studio, busy: boolean): void {
  const { host, disabledBefore } = studio;
  studio.busy = busy;
  const cancel = part<HTMLButtonElement>(studio, 'cancel');
  if (busy) {
    for (const control of host.querySelectorAll<Control>('input, select, button')) {
      if (control === cancel) continue;
      // Locking twice in a row would note every control as disabled, and unlocking would then
      // leave them so.
      disabledBefore.set(control, control.disabled);
      control.disabled = true;
    }
  } else {
    for (const [control, disabled] of disabledBefore) control.disabled = disabled;
    disabledBefore.clear();
  }
  cancel.hidden = !busy;
  // Comes last, because the noted states of the export buttons may no longer fit the studio.
  buttons(studio);
}
