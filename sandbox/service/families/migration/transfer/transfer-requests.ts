/*
 * Answers the requests for sealed packages in both directions, after a guard that turns away
 * operators who may only migrate. An export is started, followed by its id and downloaded when
 * ready. An upload is begun, filled piece by piece and completed, which starts its verification;
 * the run is made later, by whichever comes first after the checks, a request for its standing or
 * the timer set on completion. Both go through `standing`, which keeps a package from being
 * installed twice.
 */
import type { Context } from 'hono';
import type {
  TransferChunkEvent,
  TransferConfig,
  TransferUpload,
} from '../../../../../src/shared/requests/service/migration/transfer';
import { formatTime } from '../../../../../src/shared/time/wall-clock';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes, type Service } from '../../../service';
import { ServiceError } from '../../../service-error';
import { requireOperator } from '../../consoles/operator-session';
import { figuresOf, installPackage } from './installed-runs';
import { PackageExports } from './package-exports';
import { transferKey } from './transfer-key';
import { VERIFICATION_MS, verificationAt } from './upload-verification';
import { largestPackage, type Upload, Uploads } from './uploads';

const BASE = '/api/zorim/migrations/transfers';

/** Migrations as sealed files: made of a run here, uploaded there. */
export const offlinePackages: Family = service => {
  const uploads = new Uploads(service);
  const exports = new PackageExports(service);
  const named = (c: Context) => c.req.param('id')!;
  return newRoutes()
    .use(`${BASE}/*`, async (c, next) => {
      // Stands before the routes below and covers them by their path; a route added outside of
      // BASE would not be guarded.
      if (requireOperator(service, c).migration_only)
        throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'Offline packages are for operators of the platform.');
      await next();
    })
    .get(`${BASE}/config`, () => {
      const data: TransferConfig = {
        configured: !!transferKey(),
        max_bytes: largestPackage(),
        database_client: 'sqlite',
        native_mysql_runtime: false,
      };
      return { data };
    })
    .post(`${BASE}/uploads`, async c => {
      if (!transferKey()) throw new ServiceError(409, 'TRANSFER_KEY_REQUIRED', 'Set the transfer key first.');
      const { bytes, filename } = await bodyFields(c);
      c.status(201);
      return { data: uploads.standing(uploads.begin(bytes, filename)) };
    })
    .get(`${BASE}/uploads/:id`, async c => ({ data: await standing(service, uploads, uploads.find(named(c))) }))
    .post(`${BASE}/uploads/:id/chunks/:index`, async c => {
      const index = Number(c.req.param('index'));
      // The length is worked out from the upload before the body is touched, so that a piece
      // announced with another length is refused unread.
      const length = uploads.lengthOf(uploads.find(named(c)), index);
      // What is too long isn't even read.
      const piece =
        Number(c.req.header('Content-Length')) === length &&
        Buffer.from(await c.req.arrayBuffer().catch(() => new ArrayBuffer(0)));
      // `piece` is false when the header is missing or differs, and an empty buffer when reading
      // broke off. The real length is compared as well, since the header is just a claim.
      if (!piece || piece.length !== length)
        throw new ServiceError(400, 'UPLOAD_CHUNK_SIZE_INVALID', `This piece has to be ${length} bytes long.`);
      await uploads.take(named(c), index, piece);
      return { data: {} };
    })
    .post(`${BASE}/uploads/:id/events`, async c => {
      const { events } = await bodyFields(c);
      // Anything but a list counts as no events, and the answer then says that 0 were recorded.
      const noted = Array.isArray(events) ? (events as TransferChunkEvent[]) : [];
      uploads.note(named(c), noted);
      return { data: { recorded: noted.length } };
    })
    .post(`${BASE}/uploads/:id/complete`, async c => {
      await verify(service, uploads, uploads.find(named(c)));
      // Its page may follow another package by then.
      const install = async () => void (await standing(service, uploads, uploads.find(named(c))));
      // The extra 100 milliseconds let the checks run out first. `unref` keeps the timer from
      // holding the process open, and a failure is dropped because the next request for the
      // standing tries the same again.
      setTimeout(() => install().catch(() => undefined), VERIFICATION_MS + 100).unref();
      c.status(202);
      return { data: {} };
    })
    .get(`${BASE}/uploads/:id/log.txt`, c => c.text(logOf(uploads.find(named(c)), service.now())))
    .post(`${BASE}/exports`, async c => {
      // The answer has just the id; whether the run could be packed is learned by asking for the
      // export.
      const { export_job_id } = await exports.start(String((await bodyFields(c)).run_public_id));
      c.status(202);
      return { data: { export_job_id } };
    })
    .get(`${BASE}/exports/:id`, c => ({ data: exports.standing(exports.find(named(c))) }))
    .get(`${BASE}/exports/:id/download`, c => {
      const job = exports.find(named(c));
      if (exports.standing(job).status !== 'ready')
        throw new ServiceError(409, 'EXPORT_NOT_READY', 'The package is not ready yet.');
      // `file` is there because "ready" needs an artifact, and `pack` sets the two together.
      return c.body(Buffer.from(job.file!, 'base64'), 200, {
        'Content-Type': 'application/octet-stream',
        'Content-Disposition': `attachment; filename="${job.run_public_id}.nalvo-migration"`,
      });
    });
};

/** The run is made after the last check. */
async function standing(service: Service, uploads: Uploads, upload: Upload): Promise<TransferUpload> {
  // An upload that has its import needs no verification any more and is reported as it stands.
  const verification = upload.import ? undefined : verificationAt(upload, service.now());
  if (verification?.status !== 'ready') return { ...uploads.standing(upload), verification };
  const content = await uploads.open(upload);
  // Opening takes time, and another request may have installed the package meanwhile, so the
  // upload is read again. From here to `finish` nothing is awaited; an await in between would let
  // two requests install it.
  const current = uploads.find(upload.upload_id);
  if (current.import) return uploads.standing(current);
  if (content) return uploads.standing(uploads.finish(current, installPackage(service, content)));
  // The file no longer opens, for example because the key has changed since it was verified.
  // Dropping the figures makes `verificationAt` judge it anew; the call below ends only if that no
  // longer says "ready".
  const verified = { began: upload.verified!.began };
  return standing(service, uploads, uploads.keep({ ...current, verified }));
}

/** Once for each upload; what was refused is looked at again. */
async function verify(service: Service, uploads: Uploads, upload: Upload): Promise<void> {
  if (uploads.standing(upload).received_bytes < upload.bytes)
    throw new ServiceError(409, 'UPLOAD_INCOMPLETE', 'Some pieces of this package are missing.');
  // An upload without a verification counts as failed, so the first check and a repeated one take
  // the same way. One under way, ready or imported is left alone, which keeps its beginning from
  // being reset.
  const status = verificationAt(upload, service.now())?.status ?? 'failed';
  if (upload.import || status !== 'failed') return;
  const content = await uploads.open(upload);
  // When the package doesn't open, `content` is undefined and the spread adds nothing: the
  // beginning is kept without figures. The caller isn't told here; the result shows in the
  // standing.
  uploads.keep({ ...upload, verified: { began: service.now(), ...(content && figuresOf(content)) } });
}

function logOf(upload: Upload, now: number): string {
  const { create_time, filename, bytes, events } = upload;
  // Pieces are counted from 0 inside and from 1 in the log: index 0 reads "chunk 1".
  const rows = [
    { at: create_time, message: `Upload of ${filename}, ${bytes} bytes, began.` },
    ...events.map(({ at, action, chunk_index, code, message }) => ({
      at,
      message: `${action} · chunk ${chunk_index + 1} · ${code}: ${message}`,
    })),
    ...(verificationAt(upload, now)?.logs ?? []),
  ];
  // The sort is stable, so entries of the same millisecond keep the order above: beginning,
  // events, checks.
  const lines = rows.sort((one, other) => one.at - other.at).map(({ at, message }) => `${formatTime(at)} ${message}`);
  return `${lines.join('\n')}\n`;
}
