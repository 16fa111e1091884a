import { isOpenBill } from '../../shared/bills';
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';
import { IDLE_AFTER_MS, idleScreenOpen, millisecondsSinceInput } from './register-idleness';

/** Everything for which an update or a restart of the page waits, by the name under which people get to see it. */
const REASONS = {
  // a sale on its way
  'an order is being placed': () => !!state.submittingOrder,
  'checkout is opening': () => !!state.checkoutOpening,
  'a payment is open': () => state.route === 'pos' && state.posView === 'pay',
  'a saved checkout is being sent': () => !!state.offlineMode.checkoutReplay,
  'a change is on its way to the service': () => state.posPendingWrites > 0,
  'a customer order is being printed': () => page.qrPrintPending.size > 0,
  'something is being printed': isPrinting,

  // a sale that somebody works on
  'the ticket has products': () => state.cart.length > 0,
  'a placed bill is being added to': () => !!state.editingOrderId,
  'a table bill is open': () => !!(state.cashierTableOrder || state.cashierTableOperations),
  'a table bill is being changed': () => !!state.cashierTableEdit,
  'an order is open': () => !!state.order && isOpenBill(state.order),

  // something on top of the screen
  'a product is being chosen': () => !!$('#cashier-product-editor'),
  'a dialog is open': () => isDialogOpen() || !!$('.admin-pin'),
  'Android permissions are being asked for': () => !!$('#pos-bridge-modal-root'),
  'the register is locked': () => !!$('#pos-lock-screen'),
  'the page is being refreshed': () => !!state.posRefreshing,

  // work that only this device has
  'saved work is being sent': () => state.offlineMode.syncing || !!state.offlineMode.syncPromise,
  'saved work is not sent yet': () => offline.sendableCount() > 0,
  'the main register has saved work': () => !!state.offlineMode.status?.lanPending,
  'saved work cannot be read': () => !!state.offlineMode.status?.storageError,

  // people
  'this screen is in use': () => !idleScreenOpen(),
  'the page is hidden': () => document.visibilityState !== 'visible',
  'somebody used the register a moment ago': () => millisecondsSinceInput() < IDLE_AFTER_MS,
} satisfies Record<string, () => boolean>;

export type WaitReason = keyof typeof REASONS;

/** Those of the reasons that hold now. */
export function waitReasons(among: readonly WaitReason[]): WaitReason[] {
  return among.filter(name => REASONS[name]());
}

const ON_ITS_WAY = [
  'an order is being placed',
  'checkout is opening',
  'a change is on its way to the service',
  'a payment is open',
  'a customer order is being printed',
  'something is being printed',
] as const satisfies WaitReason[];

const ON_TOP = [
  'a product is being chosen',
  'a dialog is open',
  'Android permissions are being asked for',
  'the register is locked',
] as const satisfies WaitReason[];

/** What a restart of the page would break off: first what ends by itself, then what somebody has to end. */
export const RESTART_WAITS_FOR = {
  operations: [...ON_ITS_WAY, 'a saved checkout is being sent'],
  dialogs: ['a table bill is being changed', ...ON_TOP],
} satisfies Record<string, WaitReason[]>;

/** What the installation of an app would cut off. */
export const INSTALL_INTERRUPTS: readonly WaitReason[] = [
  ...ON_ITS_WAY,
  ...ON_TOP,
  'the page is being refreshed',
  'the ticket has products',
  'a placed bill is being added to',
  'a table bill is open',
  'a table bill is being changed',
  'an order is open',
];

/** And what it could lose. */
export const INSTALL_ENDANGERS: readonly WaitReason[] = [
  ...INSTALL_INTERRUPTS,
  'saved work is being sent',
  'saved work is not sent yet',
  'the main register has saved work',
  'saved work cannot be read',
];

/** For an update that nobody asked for, the register has to be left alone as well. */
export const SELF_UPDATE_WAITS_FOR: readonly WaitReason[] = [
  ...INSTALL_ENDANGERS,
  'this screen is in use',
  'the page is hidden',
  'somebody used the register a moment ago',
];

function isPrinting(): boolean {
  const jobs = globalThis.NalvoPrint?.list() ?? [];
  return jobs.some(({ status }) => status === 'pending' || status === 'printing');
}
