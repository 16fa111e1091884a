/*
 * Hands a separately loaded script the functions it needs from the shell, the register and the
 * subsystems, in one object given to its init. The named entries come after the spread services,
 * so they win where a name occurs in both.
 */
import { currentStore } from '../../shell/current-outlet';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { route } from '../../shell/navigation/router';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { sendChange } from '../../shell/request/send-change';
import { services } from '../../shell/services';
import { devices, offline } from '../../subsystems';
import { controlIcon } from '../frame/control-icons';
import { showGuestCalls } from '../frame/register-rail';
import { waitingCalls } from '../frame/waiting-guests';
import { placedLineName } from '../ticket/placed-line-name';
import { renderPOS } from '../views/render-pos';
import { takeNewerBill } from './bill/current-bill';
import { cashierShiftRecords } from './shifts/register-shifts';
import { loadCashierShiftSummary } from './shifts/shift-summary';

/** Lends the register's operations, which are a script of their own, what they work with. */
export function connectOperations(): void {
  // If the global isn't there when this runs, nothing is handed over and no error is raised.
  // Functions are passed uncalled, so a check such as canQueueShiftClose is answered when the
  // script asks, not fixed at start.
  globalThis.NalvoPosOperations?.init({
    ...services,
    beginCacheGeneration,
    currentStore,
    controlIcon,
    noteDialog,
    renderPOS,
    renderOffice: () => route(true),
    renderCashierSettings: devices.renderCashierSettings,
    saveCashierSettings: devices.saveCashierSettings,
    bridgePrinterTarget: devices.bridgePrinterTarget,
    registerReceiptPrinter: devices.registerReceiptPrinter,
    cashierShiftRecords,
    loadCashierShiftSummary,
    sendChange,
    noteTopup: offline.noteTopup,
    placedLineName,
    takeNewerBill,
    showGuestCalls,
    waitingCalls,
    canQueueShiftClose: offline.localFirstEnabled,
    trustedClockNow: offline.trustedClockNow,
  });
}
