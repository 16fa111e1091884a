import { state } from '../../shell/state';

const SOON_MS = 150;

let scheduled: { storeId: number; timer: ReturnType<typeof setTimeout> } | undefined;

/** Has the inbox of customers' orders, where it is shown, read them again. */
export function scheduleQrInboxRefresh(storeId: number): void {
  if (scheduled?.storeId === storeId) return;
  clearTimeout(scheduled?.timer);
  const timer = setTimeout(() => {
    scheduled = undefined;
    if (state.route === 'pos' && Number(state.storeId) === storeId) void globalThis.NalvoQrApprovals?.refresh(storeId);
  }, SOON_MS);
  scheduled = { storeId, timer };
}
