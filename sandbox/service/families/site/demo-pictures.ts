import { Resvg } from '@resvg/resvg-js';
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

interface Painted {
  type: 'image/png' | 'image/jpeg';
  pixels: ArrayBuffer;
}

const painted = new Map<string, Painted>();
const QUALITY = 78;

/** Pixels, as the photos of an outlet are: drawings cost a page much more. */
function picture(c: Context, draw: (() => string | undefined) | undefined): Response | Promise<Response> {
  const known = painted.get(c.req.path) ?? paint(draw?.());
  if (!known) return c.notFound();
  painted.set(c.req.path, known);
  return c.body(known.pixels, 200, { 'Content-Type': known.type, 'Cache-Control': 'public, max-age=86400' });
}

/** What fills its frame takes a fifth of the room as a photo; a logo has see-through corners. */
function paint(drawing: string | undefined): Painted | undefined {
  if (!drawing) return undefined;
  const image = new Resvg(drawing).render();
  const { pixels: data, width, height } = image;
  if (data[3] !== 255) return { type: 'image/png', pixels: new Uint8Array(image.asPng()).buffer };
  return { type: 'image/jpeg', pixels: new Uint8Array(encode({ data, width, height }, QUALITY).data).buffer };
}
