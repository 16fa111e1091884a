import type {
  bridgePrinterTarget,
  registerReceiptPrinter,
  renderCashierSettings,
  saveCashierSettings,
} from '../../../devices';
import type { noteTopup } from '../../../offline/copy/booked-here';
import type { localFirstEnabled } from '../../../offline/device-support';
import type { trustedClockNow } from '../../../offline/trusted-clock';
import { html } from '../../../shared/page/html';
import type { Services } from '../../../shared/screen/services';
import { type Lent, standIns } from '../../../shared/screen/stand-ins';
import { type TimeValue, toEpoch, wallClock } from '../../../shared/time/wall-clock';
import type { currentStore } from '../../../shell/current-outlet';
import type { noteDialog } from '../../../shell/dialogs/dialogs';
import type { beginCacheGeneration } from '../../../shell/request/request-cache';
import type { sendChange } from '../../../shell/request/send-change';
import type { controlIcon } from '../../frame/control-icons';
import type { showGuestCalls } from '../../frame/register-rail';
import type { waitingCalls } from '../../frame/waiting-guests';
import type { placedLineName } from '../../ticket/placed-line-name';
import type { renderPOS } from '../../views/render-pos';
import type { takeNewerBill } from '../bill/current-bill';
import type { cashierShiftRecords } from '../shifts/register-shifts';
import type { loadCashierShiftSummary } from '../shifts/shift-summary';

/** What the main page lends to the register's operations. */
export interface OperationsContext extends Services {
  beginCacheGeneration: typeof beginCacheGeneration;
  currentStore: typeof currentStore;
  controlIcon: typeof controlIcon;
  noteDialog: typeof noteDialog;
  renderPOS: typeof renderPOS;
  /** Draws the page anew on which the office has a member's cards open. */
  renderOffice?: () => Promise<unknown>;
  renderCashierSettings: typeof renderCashierSettings;
  saveCashierSettings: typeof saveCashierSettings;
  bridgePrinterTarget: typeof bridgePrinterTarget;
  registerReceiptPrinter: typeof registerReceiptPrinter;
  cashierShiftRecords: typeof cashierShiftRecords;
  loadCashierShiftSummary: typeof loadCashierShiftSummary;
  sendChange: typeof sendChange;
  noteTopup: typeof noteTopup;
  placedLineName: typeof placedLineName;
  takeNewerBill: typeof takeNewerBill;
  showGuestCalls: typeof showGuestCalls;
  waitingCalls: typeof waitingCalls;
  /** Whether this device keeps a shift's close until the service takes it. */
  canQueueShiftClose: typeof localFirstEnabled;
  trustedClockNow: typeof trustedClockNow;
}

/** The main page, once it has lent its services. Whoever may come before that asks `isConnected`. */
export let main: OperationsContext;

export const isConnected = (): boolean => !!main;

type Spare =
  | ('beginCacheGeneration' | 'noteDialog' | 'noteTopup' | 'registerReceiptPrinter' | 'sendChange' | 'takeNewerBill')
  | (
      | 'showGuestCalls'
      | 'waitingCalls'
      | 'placedLineName'
      | 'languageText'
      | 'storeDateTimeInput'
      | 'epochFromStoreDateTime'
      | 'titleCase'
      | 'trustedClockNow'
    );

export function connectMainPage(context: Lent<OperationsContext, Spare>): void {
  main = {
    ...standIns(context),
    noteTopup: () => undefined,
    placedLineName: ({ item_name }) => html`${item_name}`,
    takeNewerBill: () => false,
    showGuestCalls: () => undefined,
    // With 0 the badges in the inbox tabs stay hidden.
    waitingCalls: () => 0,
    registerReceiptPrinter: () => undefined,
    storeDateTimeInput: deviceTimeInput,
    epochFromStoreDateTime: deviceTime,
    trustedClockNow: () => Date.now(),
    ...context,
  } as OperationsContext;
}

/** Without the outlet's clock, the device's own. */
function deviceTimeInput(value: TimeValue): string {
  const epoch = toEpoch(value);
  // A time that cannot be read gives an empty text. Sixteen characters is the length of a date and
  // time to the minute, such as 2026-01-31T09:05.
  return Number.isNaN(epoch) ? '' : wallClock(epoch).slice(0, 16);
}

function deviceTime(value: string | null | undefined): number | null {
  // Text without a zone, such as 2026-01-31T09:05, is read in the device's own zone. Empty or
  // unreadable text gives null, and so does the epoch 0 itself, because of `||`.
  return value ? new Date(value).getTime() || null : null;
}
