/*
 * Lists the labels an item can carry and lets an outlet add its own. Presets come from code and
 * the others from records; both leave in one list, told apart by `preset`.
 */
import { labelPresets } from '../../../../src/backoffice/catalog/labels/item-label-presets';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

const MOST_LETTERS = 80;

interface LabelRow extends Row {
  name: string;
  image_url?: string;
}

/** The labels that everybody has, then the outlet's own. */
export const itemLabels: Family = service => {
  const { records } = service;
  // Own labels have only a row id, so their key is built from it: id 12 gives 'own-12'.
  const label = ({ id, name, image_url }: LabelRow) => ({ key: `own-${id}`, preset: false, name, image_url });
  return newRoutes()
    .get('/api/item-labels', c => {
      requireRight(c.var.account, 'items', 'read');
      const store = listedStores(c.var.account, queryOf(c).store_id);
      // `listedStores` may give one outlet or several; `flat` makes a list of either for the
      // filter.
      const own = records.list<LabelRow>('item-labels', { where: { store_id: [store].flat() }, sort: 'id' });
      return { data: [...labelPresets.map(preset => ({ ...preset, preset: true })), ...own.map(label)] };
    })
    .post('/api/item-labels', async c => {
      requireRight(c.var.account, 'items', 'create');
      const store_id = requireStore(c.var.account, queryOf(c).store_id);
      // A new label has to belong to one outlet, so without one there is nothing to add it to.
      if (!store_id) throw notFound('This outlet');
      const { name, image } = await bodyFields(c);
      const title = String(name ?? '').trim();
      // Counted after trimming: a name of spaces is refused, 80 letters pass and 81 don't.
      if (!title || title.length > MOST_LETTERS) throw new ServiceError(422, 'NAME', 'Give the label a short name.');
      const { company_id } = c.var.account.user;
      // The row is made before the picture is kept, because `keepPicture` needs it. The picture's
      // address is then added in a second change; without a file the label is finished here.
      const row = records.create<LabelRow>('item-labels', { store_id, company_id, name: title });
      c.status(201);
      if (!(image instanceof File)) return { data: label(row) };
      const { url } = await keepPicture(service, image, row);
      return { data: label(records.change('item-labels', row, { image_url: url })) };
    });
};
