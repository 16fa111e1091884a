import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** Above the ids of the drawings that the demo business comes with. */
const FIRST_ID = 1_000_000;
const TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];
/** How files of these types begin. A phone's own format comes under their names too. */
const BEGINNINGS = /^(\x89PNG|\xff\xd8|RIFF.{4}WEBP|GIF8)/s;
const MOST_BYTES = 8 * 1024 * 1024;

/** Keeps a picture that somebody sent, and tells where it is. */
export async function keepPicture(
  { records }: Service,
  picture: File,
  { company_id, store_id }: Row,
): Promise<{ id: number; url: string }> {
  const start = Buffer.from(await picture.slice(0, 12).arrayBuffer()).toString('latin1');
  if (!TYPES.includes(picture.type) || !BEGINNINGS.test(start))
    throw new ServiceError(422, 'NO_PICTURE', 'Choose a PNG, JPG, WebP or GIF picture.');
  if (picture.size > MOST_BYTES) throw new ServiceError(413, 'PICTURE_TOO_LARGE', 'This picture is too large.');
  const content = Buffer.from(await picture.arrayBuffer()).toString('base64');
  const { id } = records.create('uploaded-pictures', { company_id, store_id, content, media_type: picture.type });
  return { id: FIRST_ID + id, url: `/media/${FIRST_ID + id}` };
}

export function keptPicture({ records }: Service, id: number): Response | undefined {
  const row = id > FIRST_ID && records.get('uploaded-pictures', id - FIRST_ID);
  if (!row) return undefined;
  const headers = { 'Content-Type': String(row.media_type), 'Cache-Control': 'public, max-age=86400' };
  return new Response(Buffer.from(String(row.content), 'base64'), { headers });
}
