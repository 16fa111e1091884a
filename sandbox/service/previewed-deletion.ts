import { createHash } from 'node:crypto';
import { newToken, tokenDigest } from './secrets';
import type { Service } from './service';
import { ServiceError } from './service-error';

/*
 * What can't be undone is counted and shown first. The token of that preview belongs to one person, holds for ten
 * minutes and deletes once. The deletion counts again in its own transaction: it removes what was shown, or nothing.
 */

export interface Previewed<Scope> {
  /** What is deleted, such as "sales-data": a token of another kind opens nothing. */
  kind: string;
  scope: Scope;
  /** What the person has to type. */
  phrase: string;
}

interface KeptPreview extends Previewed<unknown> {
  user_id: number;
  /** The digest of all that was counted. */
  counted: string;
  expires_time: number;
}

const PREVIEWS = 'deletion-preview';
const MINUTES_10 = 600_000;

/** Keeps what was counted, and returns the token for it. */
export function keepPreview<Scope>(service: Service, userId: number, preview: Previewed<Scope>, found: object): string {
  const token = newToken();
  const kept: KeptPreview = {
    ...preview,
    user_id: userId,
    counted: digestOf(found),
    expires_time: service.now() + MINUTES_10,
  };
  service.values.set(PREVIEWS, tokenDigest(token), kept);
  return token;
}

export interface Deletion<Scope, Receipt> {
  /** Everything that a preview counts, with its versions. */
  find: (scope: Scope) => object;
  remove: (scope: Scope) => Receipt;
}

/** Deletes what the token's preview has shown, which is done with then. */
export function deletePreviewed<Scope, Receipt extends object>(
  service: Service,
  userId: number,
  asked: Asked,
  { find, remove }: Deletion<Scope, Receipt>,
): Receipt {
  return service.records.together(() => {
    const preview = requirePreview(service, userId, asked);
    const scope = preview.scope as Scope;
    if (digestOf(find(scope)) !== preview.counted)
      throw new ServiceError(
        409,
        'PREVIEW_OUTDATED',
        'Some of these records have changed since the preview. Nothing was deleted. Preview the records again.',
      );
    const receipt = remove(scope);
    service.values.remove(PREVIEWS, tokenDigest(String(asked.token)));
    return receipt;
  });
}

interface Asked {
  kind: string;
  token: unknown;
  phrase: unknown;
}

/** The preview that this person may carry out. */
export function requirePreview({ values, now }: Service, userId: number, { kind, token, phrase }: Asked): KeptPreview {
  const preview = values.get<KeptPreview>(PREVIEWS, tokenDigest(String(token ?? '')));
  if (preview?.user_id !== userId || preview.kind !== kind)
    throw new ServiceError(404, 'PREVIEW_UNKNOWN', 'This preview is not known. Preview the records again.');
  if (phrase !== preview.phrase)
    throw new ServiceError(422, 'CONFIRMATION', 'Type the confirmation phrase exactly as it is shown.');
  if (preview.expires_time <= now())
    throw new ServiceError(409, 'PREVIEW_EXPIRED', 'This preview has expired. Preview the records again.');
  return preview;
}

function digestOf(found: object): string {
  return createHash('sha256').update(JSON.stringify(found)).digest('hex');
}
