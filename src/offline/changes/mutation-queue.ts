import { deepCopy } from '../../shared/deep-copy';
import type { TablePlacement } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { noteOwner } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { localFirstEnabled, nativeLanSupported, offlineBridgeAvailable } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { readBillOfMain } from '../lite/main-register-check';
import type { Fields } from './change';
import { type RuledWrite, ruledWrite } from './change-rules';
import { saveChange } from './save-change';
import { queueMutationSave } from './save-queue';

export interface MutationOptions extends RequestInit {
  /** The lines are those of a new ticket whose table turned out to have a bill. */
  tablePlacement?: TablePlacement;
  /** It may have reached the service under this name. */
  operationId?: string | undefined;
  /** What a document that is stored whole said before. */
  before?: object | undefined;
}

/** A write that waits its turn. */
export interface WaitingWrite extends RuledWrite {
  method: string;
  url: string;
  body: Fields;
  tablePlacement: TablePlacement | undefined;
  operationId: string | undefined;
  before: object | undefined;
}

/**
 * Takes a write that may wait: applies it to the register data at once, hands it to the device's queue and answers as
 * the service would. When the device doesn't take it, nothing has changed.
 */
export async function queueOfflineApiMutation(url: string, options: MutationOptions = {}): Promise<unknown> {
  requireQueue();
  const write = readWrite(url, options);
  const sameOwner = noteOwner();
  // The main register may just have taken dishes or money for it, and gets the whole bill back with this change.
  if (write.id && write.path.startsWith('/api/orders/')) await readBillOfMain(write.id);
  return queueMutationSave(() => saveChange(write, sameOwner));
}

function requireQueue(): void {
  if (zazavevoRequired() && !nativeLanSupported())
    throw Object.assign(
      new CodedError('ZAZAVEVO_CASHIER_REQUIRED', 'ZazaVevo order taking requires a live cashier connection.'),
      { status: 409 },
    );
  if (!offlineBridgeAvailable() || !('enqueueOfflineMutation' in globalThis.POSBridge!))
    throw new Error('This APK must be updated before POS changes can be saved offline.');
}

function readWrite(url: string, options: MutationOptions): WaitingWrite {
  const method = (options.method ?? 'POST').toUpperCase();
  const ruled = ruledWrite(method, url);
  if (!ruled)
    throw new CodedError(
      'OFFLINE_OPERATION_NOT_ALLOWED',
      'This action needs a live connection and cannot be queued safely.',
    );
  const body = offlineJsonBody(options);
  if (localFirstEnabled()) completeForDatabase(body);
  ruled.rule.complete?.(body);
  const { tablePlacement, operationId, before } = options;
  return { ...ruled, method, url, body, tablePlacement, operationId, before };
}

/** The register's own database sends changes without the session that they were made in. */
function completeForDatabase(body: Fields): void {
  body.store_id ||= Number(state.storeId);
  const token = body.admin_approval_token;
  if (typeof token !== 'string' || !token.startsWith('local-admin:')) return;
  const approvals = state.offlineMode.approvals ?? {};
  if (!Object.hasOwn(approvals, token)) throw new Error('Open this approval again before saving.');
  body.local_admin_approval = deepCopy(approvals[token]);
}

/** A request's body as a record of its own: it can wait, and gain fields, without the caller noticing. */
function offlineJsonBody({ body }: { body?: unknown }): Fields {
  if (body === undefined || body === null || body === '') return {};
  if (body instanceof FormData) throw new Error('File uploads need a live connection.');
  const value: unknown = typeof body === 'string' ? JSON.parse(body) : body;
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new Error('Offline operations require a JSON object.');
  return deepCopy(value) as Fields;
}
