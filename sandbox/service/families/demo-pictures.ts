/*
 * Serves SVG drawings by number: both routes turn the number into a name, and `picture` answers
 * with that drawing or with not found.
 */
import type { Context } from 'hono';
import { demoPicture, pictureName } from '../demo/pictures';
import { type Family, newRoutes } from '../service';

/**
 * The order is part of the addresses: 1 is the logo, 2 the cover.
 */
const OF_THE_BRAND = ['logo', 'cover'];

/** The drawings of the demo business's products, and its logo. */
export const demoPictures: Family = () =>
  newRoutes()
    .get('/media/:id{[1-9]\\d*}', c => picture(c, pictureName(Number(c.req.param('id')))))
    .get('/brand-media/:id{[1-9]\\d*}', c => picture(c, OF_THE_BRAND[Number(c.req.param('id')) - 1] ?? ''));

function picture(c: Context, name: string): Response | Promise<Response> {
  const drawn = demoPicture(name);
  if (!drawn) return c.notFound();
  return c.body(drawn, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
}
