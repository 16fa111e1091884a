import { $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { cashierSettingsData } from '../data/settings-data';
import { cashierOfflineAttendance } from '../workspace/attendance/attendance-content';
import { renderCashierAttendance } from '../workspace/attendance/attendance-view';
import { submitAttendance } from '../workspace/attendance/submit-attendance';
import { renderCashierSoldOut } from '../workspace/sold-out/sold-out';
import { type Drawing, yieldsToCashier } from './drawing';
import { noteScrolling, paintInFrame } from './view-painting';

/** For a view that draws itself after a read: a live change must not take from the cashier what is in hand by then. */
export const mayDraw = (drawing: Drawing) => () => drawing.isCurrent() && !yieldsToCashier(drawing);

/** The same for one that begins at its top: whoever reads further down while others order stays there. */
export async function drawInPlace(drawing: Drawing, draw: (mayDraw: () => boolean) => Promise<unknown>): Promise<void> {
  let scrollBack = () => {};
  await draw(() => {
    if (!mayDraw(drawing)()) return false;
    if (drawing.background) scrollBack = noteScrolling();
    return true;
  });
  scrollBack();
}

export async function drawAttendance(drawing: Drawing): Promise<unknown> {
  const { force, local, signal } = drawing;
  if (!state.offlineMode.active || local) return renderCashierAttendance(force, signal, mayDraw(drawing));
  paintInFrame('attendance', cashierOfflineAttendance(state.posData!), 'Attendance');
  for (const button of $$<HTMLButtonElement>('[data-attendance-action]'))
    button.addEventListener('click', () => void submitAttendance(button));
  return undefined;
}

export function drawSoldOut(drawing: Drawing): Promise<unknown> {
  const { force, local, signal } = drawing;
  return renderCashierSoldOut(force && (local || !state.offlineMode.active), signal, mayDraw(drawing));
}

export async function drawPrintTasks(drawing: Drawing): Promise<unknown> {
  const { force, local, signal, background, isWanted } = drawing;
  const tasks = globalThis.NalvoPrintTasks;
  if (!tasks) return undefined;
  const reads = !local && !state.offlineMode.active;
  if (reads && !(await cashierSettingsData(force, false, signal))) return undefined;
  // The list reads by itself what is new, and would begin empty again with each order of others.
  const stays = background && !!document.getElementById('pos-print-tasks');
  if (stays || !isWanted() || yieldsToCashier(drawing)) return undefined;
  paintInFrame('print-tasks', tasks.markup(), 'Print tasks');
  globalThis.NalvoPosOperations?.mount({ view: 'print-tasks', data: state.posData ?? null, signal });
  tasks.mount();
  return undefined;
}
