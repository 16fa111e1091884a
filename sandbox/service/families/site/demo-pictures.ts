import { createHash, randomUUID } from 'node:crypto';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { renderAsync } from '@resvg/resvg-js';
import type { Context } from 'hono';
import { encode } from 'jpeg-js';
import { dishDrawing, dishPicture, dishPictureName } from '../../demo/dish-pictures';
import { demoPicture, pictureName } from '../../demo/pictures';
import { type Family, newRoutes } from '../../service';
import { keptPicture } from '../../uploaded-pictures';

const OF_THE_BRAND = [() => dishDrawing('logo'), () => demoPicture('cover'), () => dishDrawing('cover')];

/** The drawings of the demo business's products, its logo and covers, and what people uploaded. */
export const demoPictures: Family = service =>
  newRoutes()
    .get('/media/:id{[1-9]\\d*}', c => {
      const id = Number(c.req.param('id'));
      const dish = dishPictureName(id);
      return keptPicture(service, id) ?? picture(c, () => (dish ? dishPicture(dish) : demoPicture(pictureName(id))));
    })
    .get('/brand-media/:id{[1-9]\\d*}', c => picture(c, OF_THE_BRAND[Number(c.req.param('id')) - 1]));

/** Drawn once on each machine: a service that draws lets everybody else wait. */
const FOLDER = 'build/pictures';
const QUALITY = 78;

/** Pixels, as the photos of an outlet are: drawings cost a page much more. */
async function picture(c: Context, draw: (() => string | undefined) | undefined): Promise<Response> {
  const drawing = draw?.();
  if (!drawing) return c.notFound();
  const file = `${FOLDER}/${createHash('sha1').update(drawing).digest('hex')}`;
  const pixels = await readFile(file).catch(() => keep(file, drawing));
  const type = pixels[0] === 0xff ? 'image/jpeg' : 'image/png';
  return c.body(new Uint8Array(pixels), 200, { 'Content-Type': type, 'Cache-Control': 'public, max-age=86400' });
}

/** Under another name until it is complete: several services may draw the same one. */
async function keep(file: string, drawing: string): Promise<Buffer> {
  const pixels = await paint(drawing);
  const begun = `${file}-${randomUUID()}`;
  await mkdir(FOLDER, { recursive: true });
  await writeFile(begun, pixels);
  await rename(begun, file);
  return pixels;
}

/** What fills its frame takes a fifth of the room as a photo; a logo has see-through corners. */
async function paint(drawing: string): Promise<Buffer> {
  const image = await renderAsync(drawing);
  const { pixels: data, width, height } = image;
  return data[3] === 255 ? encode({ data, width, height }, QUALITY).data : image.asPng();
}
