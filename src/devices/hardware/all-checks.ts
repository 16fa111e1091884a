/*
 * Runs the hardware checks one after another, counts how many pass and logs a start and a summary.
 * A shared flag allows one run at a time.
 */
import { withBusyLabel } from './busy-label';
import { configuredPrinters } from './configured-printers';
import { checkCashierHardwareDevice } from './device-check';
import { diagnosedProfile, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { addCashierHardwareLog } from './hardware-log';
import { isExternal, scanCashierHardware } from './hardware-scan';
import { loadCashierDiagnostics } from './runtime-status';

const AREA = 'All safe checks';

/** Checks everything that can be checked without printing, opening or showing anything. */
export async function runAllCashierHardwareChecks(button: HTMLButtonElement): Promise<void> {
  // Nothing is awaited between this test and setting the flag, so a second press can't slip in
  // between.
  if (diagnostics.running) return;
  diagnostics.running = true;
  try {
    await withBusyLabel(button, 'Running checks…', runChecks);
  } finally {
    // Also runs after an error; otherwise the checks would stay blocked.
    diagnostics.running = false;
  }
}

async function runChecks(): Promise<void> {
  const start = 'Started non-destructive checks. No paper will print and no drawer will open.';
  addCashierHardwareLog('info', AREA, start, { code: 'SAFE_CHECKS_STARTED' });
  const profile = diagnosedProfile();
  // These are functions, so nothing starts before the loop. Three printers make five steps;
  // without a profile there are two. The last passes only if an external display is found.
  const steps: (() => Promise<boolean>)[] = [
    async () => !!(await loadCashierDiagnostics(false)),
    ...(profile ? configuredPrinters(profile) : []).map(
      printer => async () => !!(await checkCashierHardwareDevice(printer, { quiet: true })),
    ),
    async () => (await scanCashierHardware('display', false)).some(isExternal),
  ];
  let passed = 0;
  // A check that throws counts as failed and doesn't stop the rest. With 4 of 5 passed, one needs
  // attention and the summary is a warning.
  for (const step of steps) if (await step().catch(() => false)) passed++;
  const failed = steps.length - passed;
  addCashierHardwareLog(
    failed ? 'warning' : 'success',
    AREA,
    `Safe checks finished: ${passed} passed, ${failed} need attention.`,
    {
      code: failed ? 'CHECKS_NEED_ATTENTION' : 'ALL_CHECKS_PASSED',
      recovery: failed ? 'Open each failed log entry for its exact next step.' : '',
      details: { passed, failed },
    },
  );
}
