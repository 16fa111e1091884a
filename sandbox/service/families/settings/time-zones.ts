import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';

/** Indonesia's zones from west to east, each up to this longitude. */
const ZONES: [until: number, zone: string][] = [
  [114.5, 'Asia/Jakarta'],
  [125, 'Asia/Makassar'],
  [142, 'Asia/Jayapura'],
];

/** Finds the time zone of a place. */
export const timeZones: Family = () =>
  newRoutes().post('/api/timezone/resolve', async c => {
    const { latitude, longitude } = await bodyFields(c);
    const isInIndonesia = Number(latitude) > -11.5 && Number(latitude) < 6.5 && Number(longitude) > 94.5;
    const zone = isInIndonesia && ZONES.find(([until]) => Number(longitude) < until);
    if (!zone) throw new ServiceError(422, 'NO_TIME_ZONE', 'No time zone was found for this place.');
    return { data: { timezone: zone[1] } };
  });
