/*
 * Answers an outlet's public screens with its library, its logo and today's queue, and serves the
 * pictures by number. The queue is read anew for each request, the library from the one row kept
 * under the store's id.
 */
import type { PublicLibrary } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import { demoPoster } from '../../demo/public-library';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';
import { keptPicture } from '../../uploaded-pictures';
import { isOfToday } from './guest-queue';
import { publicStore } from './menu/public-menu';

interface QueueEntry extends Row {
  code?: string;
}

/** What an outlet's screens show to everybody: posters, announcements and its logo. */
export const publicLibrary: Family = service =>
  newRoutes()
    .get('/api/public/store/:publicId/public-library', c => {
      const store = publicStore(service, c);
      const library = service.records.get<Row & { library: PublicLibrary }>('public-libraries', store.id)?.library;
      if (!library) throw notFound('This outlet');
      const { name, brand_name, timezone, logo_url } = store;
      // Takes the entries of one status in order of `create_time`. An entry without a code is
      // called by its id, so id 12 shows as "12".
      const queued = (status: string) =>
        service.records
          .list<QueueEntry>('queue-entries', { store: store.id, where: { status }, sort: 'create_time' })
          .filter(entry => isOfToday(service, entry))
          .map(({ id, code }) => ({ code: code ?? String(id) }));
      const queue = { called: queued('called'), waiting: queued('waiting') };
      return { data: { store: { name, brand_name, timezone }, logo: logo_url ?? '', library, queue } };
    })
    .get('/public-library-media/:id{\\d+}', c => {
      const id = Number(c.req.param('id'));
      const poster = demoPoster(id);
      // A demo poster wins over an uploaded picture of the same number.
      if (!poster) return keptPicture(service, id) ?? c.notFound();
      return c.body(poster, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
    });
