import type { Store } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import { demoPoster } from '../../demo/public-library';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';
import { keptPicture } from '../../uploaded-pictures';

/** What an outlet's screens show to everybody: posters, announcements and its logo. */
export const publicLibrary: Family = service =>
  newRoutes()
    .get('/api/public/store/:publicId/public-library', c => {
      const store = service.records.first<Store & Row>('stores', { where: { public_id: c.req.param('publicId') } });
      const library = store && service.records.get('public-libraries', store.id)?.library;
      if (!library) throw notFound('This outlet');
      const { name, brand_name, timezone, logo_url } = store;
      return c.json({ data: { store: { name, brand_name, timezone }, logo: logo_url ?? '', library } });
    })
    .get('/public-library-media/:id{\\d+}', c => {
      const id = Number(c.req.param('id'));
      const poster = demoPoster(id);
      if (!poster) return keptPicture(service, id) ?? c.notFound();
      return c.body(poster, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
    });
