import type { Combo } from '../../../../src/shared/records';
import { isOwnCompany, requireStore } from '../../access';
import { type CardTypeRow, isForOutlet } from '../../card-programs';
import type { Row } from '../../demo/demo-business';
import { outletData } from '../../outlet-data';
import { availabilityAt } from '../../reservations';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';

/** What a register loads of its outlet, beside the general record collections. */
export const registerData: Family = service =>
  newRoutes()
    .get('/api/cashier-options', c => {
      const outlet = outletData(service, c);
      const cards = outlet
        .rows<CardTypeRow>('member-cards')
        .filter(type => isOwnCompany(c.var.account, type) && isForOutlet(type, outlet.store));
      return { data: { ...outlet.salesOptions(), cards } };
    })
    .get('/api/pos-tables', c => ({ data: outletData(service, c).layout() }))
    .get('/api/reservation-availability', c => {
      const time = c.req.query('time');
      const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
      return { data: availabilityAt(service, store, time ? Number(time) : undefined) };
    })
    .get('/api/menu-access', c => c.json({ data: outletData(service, c).menu() }))
    .get('/api/pos-image-manifest', c => ({ data: outletData(service, c).pictures() }))
    .get('/api/catalog/item-barcodes', c => {
      const outlet = outletData(service, c);
      const { pos_fees, pos_toppings } = c.req.query();
      return c.json({
        data: outlet.rows('item-barcodes'),
        ...(pos_fees && { item_fees: { data: outlet.rows('item-fees') } }),
        ...(pos_toppings && { item_toppings: outlet.toppings() }),
      });
    })
    .get('/api/catalog/item-fees', c => c.json({ data: outletData(service, c).rows('item-fees') }))
    .get('/api/catalog/item-toppings', c => c.json({ data: outletData(service, c).toppings() }))
    .get('/api/catalog/combo-details', c => c.json({ data: outletData(service, c).comboDetails() }))
    .get('/api/combos/:id{\\d+}/:part{items|barcodes|fees}', c => {
      const combo = service.records.get<Combo & Row>('combos', Number(c.req.param('id')));
      if (combo?.company_id !== c.var.account.user.company_id) throw notFound('This combo');
      const { items, barcodes = [], fee_ids = [] } = combo;
      const parts: Record<string, unknown> = { items, barcodes, fees: fee_ids.map(id => ({ id })) };
      return c.json({ data: parts[c.req.param('part')] });
    });
