import type { Order } from '../../../shared/records';
import { api, type RequestOptions } from '../../../shell/request/request';
import { offline } from '../../../subsystems';

const LOOK_UP_MS = 4800;

/**
 * Sends a change of a bill. A reply that got lost is made up for by `arrived`, from the bill as it is now. Sent again,
 * such a change would be refused as outdated; saved on the tablet, it would hold up all work that is saved after it.
 */
export async function sendBillChange<Reply>(
  bill: Pick<Order, 'id' | 'update_time'>,
  address: string,
  options: RequestOptions,
  arrived: (now: Order) => Reply | undefined,
): Promise<Reply> {
  const onTablet = offline.offlineBridgeAvailable();
  try {
    return await api<Reply>(address, { ...options, noLiveWriteQueue: onTablet });
  } catch (failure) {
    if (!offline.offlineNetworkFailure(failure)) throw failure;
    const now = await lookUpBill(bill.id);
    const reply = now && now.update_time !== bill.update_time ? arrived(now) : undefined;
    if (reply) return reply;
    if (onTablet) return api<Reply>(address, options);
    throw failure;
  }
}

/** The bill as the service has it; nothing when that can't be told. */
export async function lookUpBill(id: number): Promise<Order | undefined> {
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: LOOK_UP_MS } as const;
  return api<{ data: Order }>(`/api/orders/${id}`, options).then(
    ({ data }) => data,
    () => undefined,
  );
}
