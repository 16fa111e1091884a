/*
 * Answers a register's read requests for one outlet. Most handlers build the outlet's data from
 * the request and return one view of it, such as layout, menu or pictures, so the rules for what
 * belongs to the outlet lie there. Reservation availability goes its own way and resolves the
 * outlet itself.
 */
import type { Barcode, ItemFee } from '../../../../src/shared/records';
import { isOwnCompany, requireStore } from '../../access';
import { type CardTypeRow, isForOutlet } from '../../card-programs';
import { outletData } from '../../outlet-data';
import { queryOf } from '../../request-body';
import { availabilityAt } from '../../reservations';
import { type Family, newRoutes } from '../../service';

/** What a register loads of its outlet, beside the general record collections. */
export const registerData: Family = service =>
  newRoutes()
    .get('/api/cashier-options', c => {
      const outlet = outletData(service, c);
      // A card type must pass both tests: it belongs to the account's company, and it holds for
      // this outlet.
      const cards = outlet
        .rows<CardTypeRow>('member-cards')
        .filter(type => isOwnCompany(c.var.account, type) && isForOutlet(type, outlet.store));
      return { data: { ...outlet.salesOptions(), cards } };
    })
    .get('/api/pos-tables', c => ({ data: outletData(service, c).layout() }))
    .get('/api/reservation-availability', c => {
      const time = c.req.query('time');
      const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
      // Without a time, undefined is passed on, since Number would turn it into NaN.
      return { data: availabilityAt(service, store, time ? Number(time) : undefined) };
    })
    .get('/api/menu-access', c => ({ data: outletData(service, c).menu() }))
    .get('/api/pos-image-manifest', c => ({ data: outletData(service, c).pictures() }))
    .get('/api/catalog/item-barcodes', c => {
      const outlet = outletData(service, c);
      const { pos_fees, pos_toppings } = queryOf(c);
      // Fees and toppings come along only when asked for, which saves the register two more
      // requests. The fees sit in a data field of their own, the toppings directly under their
      // name.
      return {
        data: outlet.rows<Barcode>('item-barcodes'),
        ...(pos_fees && { item_fees: { data: outlet.rows<ItemFee>('item-fees') } }),
        ...(pos_toppings && { item_toppings: outlet.toppings() }),
      };
    })
    .get('/api/catalog/item-fees', c => ({ data: outletData(service, c).rows<ItemFee>('item-fees') }))
    .get('/api/catalog/item-toppings', c => ({ data: outletData(service, c).toppings() }))
    .get('/api/catalog/combo-details', c => ({ data: outletData(service, c).comboDetails() }));
