import type {
  bridgePrinterTarget,
  registerReceiptPrinter,
  renderCashierSettings,
  saveCashierSettings,
} from '../../../devices';
import type { noteTopup } from '../../../offline/copy/booked-here';
import type { localFirstEnabled } from '../../../offline/device-support';
import type { Services } from '../../../shared/screen/services';
import type { currentStore } from '../../../shell/current-outlet';
import type { noteDialog } from '../../../shell/dialogs/dialogs';
import type { beginCacheGeneration } from '../../../shell/request/request-cache';
import type { sendChange } from '../../../shell/request/send-change';
import type { controlIcon } from '../../frame/control-icons';
import type { renderPOS } from '../../views/render-pos';
import type { cashierShiftRecords, lookUpOpenShift } from '../shifts/register-shifts';
import type { loadCashierShiftSummary } from '../shifts/shift-summary';

/** What the main page lends to the register's operations. */
export interface OperationsContext extends Services {
  beginCacheGeneration: typeof beginCacheGeneration;
  currentStore: typeof currentStore;
  controlIcon: typeof controlIcon;
  noteDialog: typeof noteDialog;
  renderPOS: typeof renderPOS;
  renderCashierSettings: typeof renderCashierSettings;
  saveCashierSettings: typeof saveCashierSettings;
  bridgePrinterTarget: typeof bridgePrinterTarget;
  registerReceiptPrinter: typeof registerReceiptPrinter;
  cashierShiftRecords: typeof cashierShiftRecords;
  loadCashierShiftSummary: typeof loadCashierShiftSummary;
  lookUpOpenShift: typeof lookUpOpenShift;
  sendChange: typeof sendChange;
  noteTopup: typeof noteTopup;
  /** Whether this device keeps a shift's close until the service takes it. */
  canQueueShiftClose: typeof localFirstEnabled;
}

/** The main page, once it has lent its services. Whoever may come before that asks `isConnected`. */
export let main: OperationsContext;

export const isConnected = (): boolean => !!main;

export function connectMainPage(context: OperationsContext): void {
  main = context;
}
