import type { PlacementDraft } from '../../bridge/bridge-records';
import { deepCopy } from '../../shared/deep-copy';
import type { CartLine, LocalIdMappings, LocalRevision, OfflineSnapshot } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { noteOwner } from '../../shell/late-replies';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';
import { belongsHere } from '../copy/snapshot-document';
import { localFirstAllowed, localFirstEnabled } from '../device-support';
import { queueLocalSync } from '../local-register/sync-loop';
import { keepCopy, workFromDatabase } from '../offline-mode';
import { replaceMappings } from '../replay/saved-order-delivery';
import { offlinePendingCount, reportOfflineSessionState } from '../status/offline-status';
import { trimLocalWorkingOrders } from './working-orders';

/** What the device's database keeps beside the copy of the outlet. */
export interface KeptBeside {
  draft: PlacementDraft | null | undefined;
  mappings: LocalIdMappings | undefined;
  revision: LocalRevision | null | undefined;
}

/** Goes on from the device's register database; false when this copy isn't one, or not for this person. */
export async function enterLocalRegister(snapshot: OfflineSnapshot): Promise<boolean> {
  if (!isLocalRegister(snapshot)) return false;
  const sameOwner = noteOwner();
  const beside = await readKeptBeside();
  if (!sameOwner()) return false;
  openLocalRegister(snapshot, beside);
  return true;
}

export function isLocalRegister(snapshot: OfflineSnapshot | null | undefined): snapshot is OfflineSnapshot {
  return (
    snapshot?.localPricingProtocol === 1 &&
    snapshot.boot?.session?.offline_allowed !== false &&
    !!snapshot.posData?.items &&
    belongsHere(snapshot) &&
    localFirstAllowed(snapshot.posData.cashierProfile)
  );
}

export async function readKeptBeside(): Promise<KeptBeside> {
  const bridge = globalThis.POSBridge!;
  const { draft } = await bridge.localPosData({ action: 'draft' });
  const { mappings } = await bridge.localPosData({ action: 'mappings' });
  const hasRevisions = Number(state.offlineMode.status?.localRevisions) === 1;
  const revision = hasRevisions ? (await bridge.localPosData({ action: 'remote-revision' })).revision : undefined;
  return { draft, mappings, revision };
}

/** At one stroke: whoever reads meanwhile never sees half of it. */
export function openLocalRegister(snapshot: OfflineSnapshot, { draft, mappings, revision }: KeptBeside): void {
  const { offlineMode } = state;
  const { posData } = snapshot;
  const isRestart = !localFirstEnabled();
  Object.assign(state, { posData, cashierProfile: posData.cashierProfile });
  keepCopy(snapshot);
  workFromDatabase(offlineMode.status?.networkAvailable === true);
  beginCacheGeneration();
  ticket.dropCartPreview();

  replaceMappings(mappings ?? {});
  trimLocalWorkingOrders(posData);
  if (revision) offlineMode.remoteRevision = revision;
  if (draft && isOwnDraft(draft)) takeUpPlacement(draft, isRestart);
  void reportOfflineSessionState(offlineMode.active, 'Local register');
  if (offlinePendingCount() > 0) queueLocalSync();
  offlineMode.lastMaintenanceCheck = Date.now();
}

function isOwnDraft({ storeId, userId }: PlacementDraft): boolean {
  return sameId(storeId, state.storeId) && sameId(userId, state.boot?.user.id);
}

/** The app may have stopped while an order was being placed: then it is placed, or its ticket comes back. */
function takeUpPlacement(draft: PlacementDraft, isRestart: boolean): void {
  const { clientId, capturedAt, key, draftId, draftRevision } = draft;
  const draftScope = draft.draftScope as string | null;
  if (draft.state === 'placed') {
    if (!draftId || !draftScope) return;
    try {
      globalThis.NalvoTicketDrafts?.remove(localStorage, draftScope, draftId, draftRevision ?? null);
    } catch {
      // Somebody has gone on with it as another ticket.
    }
  } else if (isRestart && !state.cart.length) {
    // A register that ran on has its ticket, or somebody has cleared it.
    const kept = draftId && draftScope && draftRevision && { id: draftId, revision: draftRevision, scope: draftScope };
    if (kept && isAnotherByNow(kept)) return;
    ticket.beginTicket({
      cart: deepCopy(draft.cart) as CartLine[],
      header: { ...deepCopy(draft.meta ?? {}), localPlacement: { clientId, capturedAt, key } },
      ...(kept && { draft: kept }),
    });
  }
}

/** The order was refused, and its cashier has gone on with the ticket or thrown it away. */
function isAnotherByNow({ id, revision, scope }: { id: string; revision: number; scope: string }): boolean {
  try {
    // Without a list, somebody has cleared the browser's storage.
    if (localStorage.getItem(scope) === null) return false;
    return !globalThis.NalvoTicketDrafts?.read(localStorage, scope).some(
      draft => draft.id === id && draft.revision === revision,
    );
  } catch {
    return false;
  }
}
