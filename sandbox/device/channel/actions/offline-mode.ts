/*
 * Keeps what the register needs to go on without the service: the outlet's copy, the session and a
 * salted hash of the PIN. Switches and hash are in one settings record, while the documents and
 * their owners are stored through outlet-documents. offlineStatus() puts all of it together with
 * the queue counts, and the actions that change the mode or the copy return it after their write.
 * A PIN can be checked only after configureOfflineMode() has stored its hash.
 */
import type {
  OfflineModeOptions,
  OfflineSessionState,
  PinCheck,
  StatusReply,
} from '../../../../src/bridge/bridge-records';
import type { OfflineModeStatus, OfflineSnapshot } from '../../../../src/shared/records';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { networkAvailable } from '../network';
import { appFeatures } from './app';
import { isLite } from './local-register/lan-role';
import { committedCopy } from './local-register/saved-copy';
import { documentOwner, documentText, ownerOf, writeDocument } from './outlet-documents';
import { queueCounts } from './work-queue';

interface OfflineSettings {
  enabled: boolean;
  /** Nobody has switched it yet. */
  defaultEnabled: boolean;
  sessionActive: boolean;
  /**
   * Null until offline mode was configured with a PIN; it holds for one employee in one store.
   */
  pin: { userId: number; storeId: number; salt: string; hash: string } | null;
}

const settings = deviceRecord<OfflineSettings>('offline-mode', {
  enabled: true,
  defaultEnabled: true,
  sessionActive: false,
  pin: null,
});
const identity = deviceRecord<{ id: string }>('device-identity', { id: '' });

let knownId: Promise<string> | undefined;

export function deviceId(): Promise<string> {
  // The promise is kept, not the id, so calls that come while the record is still being read share
  // one answer. An id is made only if none is stored, and so outlasts a restart.
  knownId ??= identity.edit(device => {
    device.id ||= crypto.randomUUID();
    return device.id;
  });
  return knownId;
}

export async function offlineStatus(): Promise<OfflineModeStatus> {
  const [{ enabled, defaultEnabled, sessionActive }, session, { ownDatabase, linksRegisters }] = await Promise.all([
    settings.read(),
    documentOwner('pos-session'),
    appFeatures.read(),
  ]);
  const database = ownDatabase ? await committedCopy() : undefined;
  // With its own database the register takes the owner from the header of the committed copy.
  // Until one is committed, the saved document counts.
  const copy = database ? ownerOf(database.header) : await documentOwner('outlet-copy');
  // The session only fills in the store and the user. With a session and no copy, `storeId` is
  // known, yet `snapshotAvailable` is false and `snapshotSavedAt` is 0.
  const owner = copy ?? session;
  // Spreading false or undefined adds nothing, so `localLan`, `deviceLite` and the database keys
  // are missing, not false, where they don't apply.
  return {
    supported: true,
    enabled,
    defaultEnabled,
    deviceId: await deviceId(),
    trustedNow: Date.now(),
    networkAvailable: networkAvailable(),
    snapshotAvailable: Boolean(copy),
    snapshotSavedAt: copy?.savedAt ?? 0,
    storeId: owner?.storeId ?? null,
    userId: owner?.userId ?? null,
    sessionAvailable: Boolean(session),
    offlineSessionActive: sessionActive,
    ...(await queueCounts(ownDatabase)),
    lanPending: false,
    ...(linksRegisters && { localLan: 1, ...((await isLite()) && { deviceLite: true }) }),
    ...(ownDatabase && { localDatabase: 1, localDeltas: 1, localRevisions: 1, sharedTablePlacement: 1 }),
  };
}

/** Working without the service: the outlet's copy, the saved session and the PIN that opens them. */
export const offlineMode = {
  getOfflineModeStatus: offlineStatus,
  async configureOfflineMode(options: OfflineModeOptions): Promise<StatusReply> {
    if (options.enabled) {
      const { snapshot, pin } = options;
      // The settings come last: if saving the copy or hashing the PIN fails, the mode stays as it
      // was.
      await writeDocument('outlet-copy', snapshot);
      const verifier = await pinVerifier(pin, snapshot.boot.user.id, snapshot.storeId);
      await settings.change(before => ({ ...before, enabled: true, defaultEnabled: false, pin: verifier }));
    } else {
      // Ends the offline session as well, but leaves the PIN hash and the saved documents in
      // place.
      await settings.change(before => ({ ...before, enabled: false, defaultEnabled: false, sessionActive: false }));
    }
    return offlineStatus();
  },
  async setOfflineSessionState({ active }: OfflineSessionState): Promise<StatusReply> {
    await settings.change(before => ({ ...before, sessionActive: active }));
    return offlineStatus();
  },
  async verifyOfflinePin({ pin, userId, storeId }: PinCheck) {
    const { pin: kept } = await settings.read();
    // The ids may arrive as text: '7' matches a kept 7. Both user and store have to agree,
    // otherwise the PIN isn't even hashed.
    const known = kept && kept.userId === Number(userId) && kept.storeId === Number(storeId);
    if (!known)
      throw new DeviceFault('OFFLINE_PIN_MISSING', 'This device has no PIN of this employee. Reconnect first.');
    if ((await hashOf(pin, kept.salt)) !== kept.hash)
      throw new DeviceFault('INVALID_POS_PIN', 'The PIN is not correct.');
    return {};
  },
  // Replaces the copy only; the switch and the PIN stay as configured.
  async saveOfflineSnapshot({ snapshot }: { snapshot: OfflineSnapshot }): Promise<StatusReply> {
    await writeDocument('outlet-copy', snapshot);
    return offlineStatus();
  },
  getOfflineSnapshot: async () => ({
    snapshot: await documentText('outlet-copy'),
    status: await offlineStatus(),
  }),
  async savePosSession({ session }: { session: OfflineSnapshot }) {
    await writeDocument('pos-session', session);
    return {};
  },
  getPosSession: async () => ({ session: await documentText('pos-session') }),
  async clearPosSession() {
    // Null also removes the stored owner, which is what makes `sessionAvailable` false.
    await writeDocument('pos-session', null);
    return {};
  },
};

async function pinVerifier(pin: string, userId: number, storeId: number): Promise<OfflineSettings['pin']> {
  // A new salt each time gives the same PIN another hash, so the salt has to be stored beside it
  // for the check.
  const salt = crypto.randomUUID();
  return { userId, storeId, salt, hash: await hashOf(pin, salt) };
}

async function hashOf(pin: string, salt: string): Promise<string> {
  const text = new TextEncoder();
  const key = await crypto.subtle.importKey('raw', text.encode(pin), 'PBKDF2', false, ['deriveBits']);
  // Hashes already stored were made with these values; after a change to any of them the right PIN
  // would no longer match.
  const settings = { name: 'PBKDF2', hash: 'SHA-256', salt: text.encode(salt), iterations: 100_000 };
  // 256 bits give 32 numbers joined by commas, a text that can be stored and compared with ===.
  return new Uint8Array(await crypto.subtle.deriveBits(settings, key, 256)).join();
}
