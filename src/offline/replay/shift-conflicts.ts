import type { StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { toast } from '../../shell/dialogs/notices';
import { tr } from '../../shell/texts/language';
import type { ReplayRun } from './replay-run';

const READ_MS = 6500;
const OPENING = '/api/register-shifts';
const CLOSE = /^\/api\/register-shifts\/(-?\d+)\/close$/;

type Refusal = Error & { code?: string; status?: number };

/**
 * A cashier has one open shift. A second opening, or the close of one that has ended, would be refused each time, and
 * all that waits behind it, payments too, would never leave the tablet. True when the change needs no sending any more.
 */
export async function settlesShift(
  run: ReplayRun,
  entry: StoredMutation,
  { code, status }: Refusal,
  send: (entry: StoredMutation) => Promise<void>,
): Promise<boolean> {
  const { request, storeId, capturedAt } = entry;
  if (request.method === 'POST' && request.path === OPENING && code === 'REGISTER_SHIFT_ALREADY_OPEN') {
    toast(tr('A register shift was open already. The opening cash entered on this POS does not count.'), 'notice');
    return true;
  }
  const [, id] = CLOSE.exec(request.path) ?? [];
  if (!id || (status !== 404 && status !== 409)) return false;
  const shifts = async (which: string) => {
    const url = `${OPENING}?store_id=${storeId}&include_summary=0&${which}`;
    const options = { offlineReplay: true, cache: 'no-store', timeoutMs: READ_MS } as const;
    return (await run.request<ReplyTo<'GET /api/register-shifts'>>(url, options)).data;
  };
  const [open] = await shifts('status=open&limit=1');
  const wasOpen = !!open && open.start_time <= capturedAt;
  if (wasOpen && Number(id) < 0) {
    // The service never made this one: its close belongs to the shift that was open then.
    if (status === 404) await send({ ...entry, request: { ...request, path: `${OPENING}/${open.id}/close` } });
    return status === 404;
  }
  if (wasOpen && open.id === Number(id)) return false;

  const ended = (await shifts('limit=20')).find(shift => shift.id === Number(id));
  const { counted_cash } = (request.body ?? {}) as { counted_cash?: number };
  // Only the answer to this very close may have been lost.
  if (!ended || Number(ended.counted_cash) !== Number(counted_cash))
    toast(tr('The register shift had ended already. The cash counted on this POS does not count.'), 'notice');
  return true;
}
