import { $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { cashierSettingsData } from '../data/settings-data';
import { cashierOfflineAttendance } from '../workspace/attendance/attendance-content';
import { renderCashierAttendance } from '../workspace/attendance/attendance-view';
import { submitAttendance } from '../workspace/attendance/submit-attendance';
import { renderCashierSoldOut } from '../workspace/sold-out/sold-out';
import type { Drawing } from './drawing';
import { paintInFrame } from './view-painting';

export async function drawAttendance({ force, local, signal }: Drawing): Promise<unknown> {
  if (!state.offlineMode.active || local) return renderCashierAttendance(force, signal);
  paintInFrame('attendance', cashierOfflineAttendance(state.posData!), 'Attendance');
  for (const button of $$<HTMLButtonElement>('[data-attendance-action]'))
    button.addEventListener('click', () => void submitAttendance(button));
  return undefined;
}

export function drawSoldOut({ force, local, signal }: Drawing): Promise<unknown> {
  return renderCashierSoldOut(force && (local || !state.offlineMode.active), signal);
}

export async function drawPrintTasks({ force, local, signal, isWanted }: Drawing): Promise<unknown> {
  const tasks = globalThis.NalvoPrintTasks;
  if (!tasks) return undefined;
  const reads = !local && !state.offlineMode.active;
  if (reads && !(await cashierSettingsData(force, false, signal))) return undefined;
  if (!isWanted()) return undefined;
  paintInFrame('print-tasks', tasks.markup(), 'Print tasks');
  globalThis.NalvoPosOperations?.mount({ view: 'print-tasks', data: state.posData ?? null, signal });
  tasks.mount();
  return undefined;
}
