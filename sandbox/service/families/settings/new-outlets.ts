/*
 * Finds a time zone for a pair of coordinates and takes a picture as an outlet's logo. The first
 * needs nothing but the request; the second checks right, outlet and picture before it keeps the
 * file and writes its address to the outlet.
 */
import { requireRight, requireStore } from '../../access';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

/** Indonesia's zones from west to east, each up to this longitude. */
const ZONES: [until: number, zone: string][] = [
  [114.5, 'Asia/Jakarta'],
  [125, 'Asia/Makassar'],
  [142, 'Asia/Jayapura'],
];

/** What an outlet's form asks for beside its record. */
export const newOutlets: Family = service =>
  newRoutes()
    .post('/api/timezone/resolve', async c => {
      const { latitude, longitude } = await bodyFields(c);
      // A rough box around the country. Missing or unreadable coordinates become NaN, which fails
      // each comparison and so ends in the 422 answer.
      const isInIndonesia = Number(latitude) > -11.5 && Number(latitude) < 6.5 && Number(longitude) > 94.5;
      // The first limit above the longitude wins, so the list must stay sorted: 115.2 is past
      // 114.5 but below 125 and gives Asia/Makassar. From 142 on nothing matches.
      const zone = isInIndonesia && ZONES.find(([until]) => Number(longitude) < until);
      if (!zone) throw new ServiceError(422, 'NO_TIME_ZONE', 'No time zone was found for this place.');
      return c.json({ data: { timezone: zone[1] } });
    })
    .post('/api/branding/logo', async c => {
      requireRight(c.var.account, 'stores', 'update');
      const { store_id, image } = await c.req.parseBody();
      const outlet = service.records.get('stores', requireStore(c.var.account, store_id) ?? 0);
      if (!outlet) throw notFound('This outlet');
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      // Kept only after the checks, so a refused request leaves no picture behind.
      const data = await keepPicture(service, image, outlet);
      service.records.change('stores', outlet, { logo_url: data.url });
      return c.json({ data }, 201);
    });
