import { demoPicture } from '../demo/pictures';
import { type Family, newRoutes } from '../service';

/** The drawings of the demo business's products. */
export const demoPictures: Family = () =>
  newRoutes().get('/demo-pictures/:name{[a-z-]+\\.svg}', c => {
    const picture = demoPicture(c.req.param('name').slice(0, -'.svg'.length));
    if (!picture) return c.notFound();
    return c.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
  });
