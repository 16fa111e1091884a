import { requireRight } from '../../access';
import { type Family, newRoutes } from '../../service';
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
  newRoutes().post('/api/media/:kind/:id{\\d+}', async c => {
    const { kind, id } = c.req.param();
    const { type, right } = PICTURED[kind as keyof typeof PICTURED] ?? {};
    if (!type) throw notFound('This kind of picture');
    requireRight(c.var.account, right, 'update');
    const row = service.records.get(type, Number(id));
    if (row?.company_id !== c.var.account.user.company_id) throw notFound('This record');
    const { image } = await c.req.parseBody();
    if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
    const picture = await keepPicture(service, image, row);
    service.records.change(type, row, { image_url: picture.url });
    return c.json({ data: { ...picture, alt_text: row.name } }, 201);
  });
