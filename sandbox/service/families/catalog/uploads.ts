/*
 * Lists, adds and removes the pictures of products. Each change writes the list in images and also
 * image_url, which follows the first picture of that list. Reading and removing work on items and
 * combos by the name of their collection, while uploading goes through PICTURED and also takes
 * toppings and ingredients.
 */
import type { Context } from 'hono';
import type { ProductPicture } from '../../../../src/shared/records';
import { companyFor, requireRight } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

/** What can have pictures, by its name in their addresses. */
const PICTURED = {
  item: { type: 'items', right: 'items' },
  combo: { type: 'combos', right: 'items' },
  topping: { type: 'toppings', right: 'toppings' },
  ingredient: { type: 'ingredients', right: 'ingredients' },
} as const;

export const uploads: Family = service =>
  newRoutes()
    .get(PICTURES, c => ({ data: picturesOf(ownProduct(service, c, 'read')) }))
    .delete(PICTURES, async c => {
      const row = ownProduct(service, c, 'update');
      const { image_ids = [] } = await bodyFields(c);
      // With pictures 4 and 7, image_ids of [4] leaves 7, whose address becomes image_url. Without
      // image_ids nothing is removed.
      const images = picturesOf(row).filter(({ id }) => !(image_ids as number[]).includes(id));
      service.records.change(c.req.param('type'), row, { images, image_url: images[0]?.url ?? '' });
      return { data: images };
    })
    .post('/api/media/:kind/:id{\\d+}', async c => {
      const { kind, id } = c.req.param();
      // An unknown kind gives an empty record, so type is undefined and the request ends as not
      // found.
      const { type, right } = PICTURED[kind as keyof typeof PICTURED] ?? {};
      if (!type) throw notFound('This kind of picture');
      requireRight(c.var.account, right, 'update');
      const row = service.records.get(type, Number(id));
      // A missing row has no company_id, so it is answered like a row of another company.
      if (row?.company_id !== companyFor(c.var.account)) throw notFound('This record');
      const { image } = await bodyFields(c);
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      const picture = await keepPicture(service, image, row);
      const data = { ...picture, alt_text: String(row.name) };
      // Items and combos collect pictures; for a topping or an ingredient the new one replaces
      // what was there.
      const images = kind === 'item' || kind === 'combo' ? [...picturesOf(row), data] : [data];
      service.records.change(type, row, { images, image_url: images[0]!.url });
      c.status(201);
      return { data };
    });

const PICTURES = '/api/:type{items|combos}/:id{\\d+}/images';

/** What the demo business sells has one picture at first. */
function picturesOf({ id, name, images, image_url }: Row): ProductPicture[] {
  // An empty list counts too, so a product whose pictures were all removed does not fall back to
  // image_url. In that fallback the product's id serves as the picture's id.
  if (images) return images as ProductPicture[];
  return image_url ? [{ id, url: String(image_url), alt_text: String(name) }] : [];
}

function ownProduct({ records }: Service, c: Context<RequestContext>, action: 'read' | 'update'): Row {
  requireRight(c.var.account, 'items', action);
  const row = records.get(c.req.param('type')!, Number(c.req.param('id')));
  if (row?.company_id !== companyFor(c.var.account)) throw notFound('This record');
  return row!;
}
