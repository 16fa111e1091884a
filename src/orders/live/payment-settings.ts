import { deepCopy } from '../../shared/deep-copy';
import type { PaymentMethods, PosData, SalesSettings } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { closeModal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline, ticket } from '../../subsystems';
import { isPaymentBeingConfirmed } from './shown-bill';

type Settings = Pick<PosData, 'paymentMethods'> & Partial<Pick<PosData, 'salesSettings'>>;

/** Has the register, and its copy on the device, take over how the outlet is paid and sells. */
export async function rememberPaymentMethodSettings(
  paymentMethods: PaymentMethods | null | undefined,
  salesSettings?: SalesSettings | null,
  storeId: number | null = state.storeId,
): Promise<void> {
  const { posData: live, offlineMode } = state;
  const saved = offlineMode.snapshot?.posData;
  if (!paymentMethods || !sameId(storeId, state.storeId) || !(live ?? saved)) return;
  const settings: Settings = { paymentMethods, ...(salesSettings && { salesSettings }) };
  const isRepriced = !!live && !!salesSettings && !isSame(live.salesSettings, salesSettings);
  const isChanged = [live, saved].some(data => !data || !holds(data, settings));

  if (live) Object.assign(live, deepCopy(settings));
  if (isRepriced) {
    ticket.dropCartPreview();
    ticket.paintCartPanel();
    // Nobody who pays waits for another ticket's price.
    void ticket.requestCartPreview();
  }
  if (saved && saved !== live) Object.assign(saved, deepCopy(settings));
  closeOutdatedPayment(paymentMethods);
  if (!offlineMode.active && (isChanged || offlineMode.paymentSettingsSaveFailed)) await saveOnDevice(live, saved);
}

function holds(data: PosData, settings: Settings): boolean {
  return Object.entries(settings).every(([name, value]) => isSame(data[name as keyof Settings], value));
}

function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

/** A payment that is being confirmed goes on with what it began with. */
function closeOutdatedPayment(paymentMethods: PaymentMethods): void {
  const form = $('#payment-form');
  if (!form || isPaymentBeingConfirmed() || form.dataset['paymentSettings'] === JSON.stringify(paymentMethods)) return;
  closeModal();
  toast(tr('Payment methods changed for this outlet. Open Pay again to use the updated methods.'), 'error');
}

/** The device's copy is made of whichever data is complete. */
async function saveOnDevice(live: PosData | null | undefined, saved: PosData | undefined): Promise<void> {
  const { offlineMode } = state;
  const isPartial = !live || live.catalogComplete === false || live.ordersComplete === false;
  const complete = isPartial ? saved : live;
  if (!complete) return;
  // What was paid since the last copy would stand open in the next one.
  const readAt = complete === saved ? offlineMode.snapshot?.savedAt : undefined;
  try {
    const data = { ...complete, ...(state.cashierProfile && { cashierProfile: state.cashierProfile }) };
    if (await offline.persistOfflineSnapshot(data, readAt)) offlineMode.paymentSettingsSaveFailed = false;
  } catch (failure) {
    offlineMode.paymentSettingsSaveFailed = true;
    noteSilentFailure(failure);
  }
}
