/*
 * Gathers the data for an offer's poster: the promotion, the outlet, its company and a QR picture
 * that leads to the outlet's menu. One route takes a stored promotion and the other takes the
 * promotion from the request body, so an offer can be previewed without being saved.
 */
import type { Company, Promotion, PromotionPosterData, Store } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { qrPicture } from '../../qr-picture';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';

/** What an offer's poster shows, with the code of the outlet's menu. */
export const promotionPosters: Family = service => {
  const posterData = (url: string, store_id: number | undefined, promotion: Promotion): PromotionPosterData => {
    const store = service.records.get<Store & Row>('stores', store_id ?? 0);
    if (!store) throw notFound('This outlet');
    const company = service.records.get<Company & Row>('companies', store.company_id)!;
    // The leading slash replaces the whole path and query of the request and keeps its host, so
    // the code leads to the host that the caller used.
    return { promotion, store, company, qr_data_url: qrPicture(new URL(`/menu/${store.public_id}`, url).href) };
  };
  return newRoutes()
    .get('/api/promotions/:id{\\d+}/poster', c => {
      requireRight(c.var.account, 'promotions', 'read');
      const store = requireStore(c.var.account, queryOf(c).store_id);
      const company = service.records.get('stores', store ?? 0)?.company_id;
      const promotion = service.records.get<Promotion & Row>('promotions', Number(c.req.param('id')));
      // If outlet and promotion are both missing, the two company ids are undefined and equal, so
      // the promotion itself must be tested as well.
      if (promotion?.company_id !== company || !promotion) throw notFound('This promotion');
      return { data: posterData(c.req.url, store, promotion) };
    })
    .post('/api/promotions/poster-preview', async c => {
      requireRight(c.var.account, 'promotions', 'read');
      const body = await bodyFields(c);
      const store = requireStore(c.var.account, body.poster_store_id ?? body.store_id);
      return { data: posterData(c.req.url, store, body as unknown as Promotion) };
    });
};
