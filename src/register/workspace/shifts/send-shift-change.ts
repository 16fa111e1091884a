import { api, type RequestOptions } from '../../../shell/request/request';
import { offline } from '../../../subsystems';

interface ChangeRequest<Reply> extends RequestOptions {
  /** Asked when the reply got lost: what the service would have said; nothing when the change isn't there. */
  arrived?: () => Promise<Reply | undefined>;
}

/** Sends a change that may wait on the tablet, but only when it hasn't arrived after all. */
export async function sendChange<Reply = unknown>(
  url: string,
  { arrived, ...options }: ChangeRequest<Reply>,
): Promise<Reply> {
  const onTablet = offline.offlineBridgeAvailable();
  try {
    return await api<Reply>(url, { ...options, ...(onTablet && { noLiveWriteQueue: true }) });
  } catch (failure) {
    if (!offline.offlineNetworkFailure(failure)) throw failure;
    const reply = await arrived?.();
    if (reply) return reply;
    if (onTablet) return api<Reply>(url, options);
    throw failure;
  }
}
