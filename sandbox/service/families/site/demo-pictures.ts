import { Resvg } from '@resvg/resvg-js';
import type { Context } from 'hono';
import { demoPicture, pictureName } from '../../demo/pictures';
import { type Family, newRoutes } from '../../service';
import { keptPicture } from '../../uploaded-pictures';

const OF_THE_BRAND = ['logo', 'cover'];

/** The drawings of the demo business's products, its logo, and what people uploaded. */
export const demoPictures: Family = service =>
  newRoutes()
    .get('/media/:id{[1-9]\\d*}', c => {
      const id = Number(c.req.param('id'));
      return keptPicture(service, id) ?? picture(c, pictureName(id));
    })
    .get('/brand-media/:id{[1-9]\\d*}', c => picture(c, OF_THE_BRAND[Number(c.req.param('id')) - 1] ?? ''));

const painted = new Map<string, ArrayBuffer>();

/** Pixels, as the photos of an outlet are: drawings cost a page much more. */
function picture(c: Context, name: string): Response | Promise<Response> {
  const drawn = demoPicture(name);
  if (!drawn) return c.notFound();
  let pixels = painted.get(name);
  if (!pixels) {
    pixels = new Uint8Array(new Resvg(drawn).render().asPng()).buffer;
    painted.set(name, pixels);
  }
  return c.body(pixels, 200, { 'Content-Type': 'image/png', 'Cache-Control': 'public, max-age=86400' });
}
