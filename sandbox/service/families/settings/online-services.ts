/*
 * Serves what an outlet offers online: its rules, photos and tables, and the settings of its
 * queue. Writes need the right to update settings, while reads need only access to the outlet.
 * Rules and photos share one record, reached through outletOf, which makes up a default row where
 * none is stored. Queue rules and queue categories are separate records, and a save replaces both
 * inside one together call.
 */
import type { OnlineOutletRules, OutletPhoto, QueueCategory, Table } from '../../../../src/shared/records';
import type { QueueSettings } from '../../../../src/shared/requests/service/settings';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { onlineRules } from '../../outlet-defaults';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

type OutletRow = Row & { rules: Partial<OnlineOutletRules>; photos?: OutletPhoto[] };
type QueueRulesRow = Row & QueueSettings['rules'];
type QueueCategoryRow = Row & QueueSettings['categories'][number];

const OUTLETS = 'online-outlets';
const MOST_PHOTOS = 10;

/** How outlets serve guests online: when, at which tables, and who queues for what. */
export const onlineServices: Family = service => {
  const { records } = service;
  // Reading never stores the made-up row; it is written only when a handler hands it to
  // records.change. The outlet itself must exist, since its company number goes into that row.
  const outletOf = (store: number | undefined): OutletRow => {
    if (!store) throw notFound('This outlet');
    const { company_id } = records.get('stores', store)!;
    return (
      records.get<OutletRow>(OUTLETS, store) ?? {
        id: store,
        store_id: store,
        company_id,
        rules: onlineRules,
        update_time: 0,
      }
    );
  };
  return newRoutes()
    .get('/api/online-outlets/:id{\\d+}', c => {
      const store = requireStore(c.var.account, c.req.param('id'));
      const { rules, photos = [] } = outletOf(store);
      // A table without an active field counts as active; only one that is switched off drops out.
      const tables = records
        .list<Table & Row>('tables', { store, sort: 'sort_order' })
        .filter(({ active = true }) => active)
        .map(({ id, name }) => ({ id, name }));
      return { data: { rules, photos, tables } };
    })
    .put('/api/online-outlets/:id{\\d+}', async c => {
      requireRight(c.var.account, 'settings', 'update');
      const row = outletOf(requireStore(c.var.account, c.req.param('id')));
      const rules = (await bodyFields(c)) as OnlineOutletRules;
      // The rules sent take the place of the old ones as a whole, so the form has to send all of
      // them. Photos are a field of their own and stay.
      records.change(OUTLETS, row, { rules });
      return {};
    })
    .post('/api/online-outlets/:id{\\d+}/photos', async c => {
      requireRight(c.var.account, 'settings', 'update');
      const row = outletOf(requireStore(c.var.account, c.req.param('id')));
      const { photos = [] } = row;
      const { image } = await bodyFields(c);
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      // With nine photos a tenth is still taken; with ten the request is refused, before
      // keepPicture stores anything.
      if (photos.length >= MOST_PHOTOS) throw new ServiceError(422, 'TOO_MANY', 'Remove a picture first.');
      const data = { ...(await keepPicture(service, image, row)), alt_text: image.name };
      // A new list is written instead of adding to the old one, and the new photo goes last.
      records.change(OUTLETS, row, { photos: [...photos, data] });
      c.status(201);
      return { data };
    })
    .delete('/api/online-outlets/:id{\\d+}/photos/:photo{\\d+}', c => {
      requireRight(c.var.account, 'settings', 'update');
      const row = outletOf(requireStore(c.var.account, c.req.param('id')));
      // A number that is not in the list changes nothing, and the answer is still 204.
      const photos = (row.photos ?? []).filter(({ id }) => id !== Number(c.req.param('photo')));
      records.change(OUTLETS, row, { photos });
      return c.body(null, 204);
    })
    .get('/api/queue-settings', c => {
      const store = requireStore(c.var.account, queryOf(c).store_id);
      // An outlet that never saved queue rules reads as an inactive queue with an empty note.
      const { active = false, note = '' } = records.get<QueueRulesRow>('queue-rules', store ?? 0) ?? {};
      const categories = records.list<QueueCategoryRow>('queue-categories', {
        store: listedStores(c.var.account, store),
        sort: 'sort_order',
      });
      return { data: { rules: { active, note }, categories } };
    })
    .put('/api/queue-settings', async c => {
      requireRight(c.var.account, 'settings', 'update');
      const { store_id, active, note, categories = [] } = await bodyFields(c);
      // outletOf serves here to refuse a missing outlet and to find the company; its rules are not
      // used.
      const { id: store, company_id } = outletOf(requireStore(c.var.account, store_id));
      const own = { store_id: store, company_id };
      // Removals depend on the rows kept, so the old list is read first, then the sent categories
      // are saved, then the rest is removed.
      records.together(() => {
        // Only this outlet's categories are known, so a number belonging to another outlet creates
        // a new row here and leaves the other one alone.
        const known = records.list('queue-categories', { store });
        // The place in the sent list becomes the sort order: the first category gets 0, the next
        // 1.
        const kept = (categories as QueueCategory[]).map(({ id, name, serial, min_people, max_people }, sort_order) => {
          // The serial is stored twice, as code and inside data, so both have to be set together.
          const fields = { name, code: serial, data: { serial, min_people, max_people }, sort_order };
          const row = known.find(category => category.id === id);
          return row
            ? records.change('queue-categories', row, fields)
            : records.create('queue-categories', { ...own, ...fields });
        });
        // If 1, 2 and 3 are known and 1 and 3 are sent, 2 is removed. An empty or absent list
        // removes them all. Both change and create have to return the row, as its id is compared
        // here.
        for (const row of known) if (!kept.some(({ id }) => id === row.id)) records.remove('queue-categories', row);
        // The first save has no rules row yet, so one is started under the outlet's own number,
        // which is also how the read finds it.
        records.change('queue-rules', records.get('queue-rules', store) ?? { id: store, ...own, update_time: 0 }, {
          active,
          note,
        });
      });
      return {};
    });
};
