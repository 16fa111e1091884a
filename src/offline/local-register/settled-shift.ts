import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, RegisterShift, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { ApiError } from '../../shell/request/api-error';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { queueMutationSave } from '../changes/save-queue';
import { setSettled } from '../device-queues';
import { offlineData } from '../offline-data';
import type { ReplayRun } from '../replay/replay-run';
import { rememberLegacyOrderMappings } from '../replay/saved-order-delivery';
import { settlesShift } from '../replay/shift-conflicts';
import { databaseWatermark } from './steady-read';
import type { Sender } from './sync-entry';

const READ_MS = 8000;
const SHIFTS = '/api/register-shifts';

/**
 * A shift that was opened or closed elsewhere meanwhile: its change needs no sending any more, and what follows belongs to
 * the shift that the service has. False for every other refusal.
 */
export async function settleShift(change: StoredMutation, failure: ApiError, { request }: Sender): Promise<boolean> {
  if (!change.request.path.startsWith(SHIFTS)) return false;
  const { path } = globalThis.KuvoLocalPos!.prepare(change, state.offlineMode.mappings);
  const named = { ...change, request: { ...change.request, path } };
  const again = () => Promise.reject(failure);
  if (!(await settlesShift({ request } as ReplayRun, named, failure, again))) return false;

  const made = change.optimistic?.data as RegisterShift | undefined;
  const url = `${SHIFTS}?store_id=${change.storeId}&include_summary=0&status=open&limit=1`;
  const isOpening = path === SHIFTS && !!made;
  const [open] = isOpening ? (await request<ReplyTo<'GET /api/register-shifts'>>(url, options())).data : [];
  const mappings = open ? { register_shifts: { [made!.id]: open.id } } : {};
  await setSettled('mutation', change.mutationId, { mappings });
  rememberLegacyOrderMappings(mappings);
  state.offlineMode.shiftsSettled = true;
  return true;
}

/** Once all is sent, the service's list takes the place of what was opened and closed here. */
export async function takeSettledShifts({ request, isCurrent }: Sender): Promise<void> {
  if (!state.offlineMode.shiftsSettled) return;
  const watermark = await databaseWatermark();
  const { data: value } = await request<ReplyTo<'GET /api/register-shifts'>>(
    `${SHIFTS}?store_id=${state.storeId}&limit=50`,
    options(),
  );
  const changes: LocalChange[] = [{ section: 'views.registerShifts', key: '$', value }];
  await queueMutationSave(async () => {
    if (!isCurrent()) return;
    const reply = await globalThis.POSBridge!.localPosData({ action: 'remote-changes', changes, watermark });
    const data = offlineData();
    // A shift that was opened or closed here meanwhile has to go out first.
    if (!isCurrent() || !data || !reply.changes?.length) return;
    delete state.offlineMode.shiftsSettled;
    applyLocalChanges(data, reply.changes);
    beginCacheGeneration();
  });
}

const options = () => ({ offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: READ_MS }) as const;
