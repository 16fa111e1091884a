import { Resvg } from '@resvg/resvg-js';
import type { Context } from 'hono';
import { demoPicture, pictureName } from '../../demo/pictures';
import { type Family, newRoutes } from '../../service';

const OF_THE_BRAND = ['logo', 'cover'];

/** The drawings of the demo business's products, and its logo. */
export const demoPictures: Family = () =>
  newRoutes()
    .get('/media/:id{[1-9]\\d*}', c => picture(c, pictureName(Number(c.req.param('id')))))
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
