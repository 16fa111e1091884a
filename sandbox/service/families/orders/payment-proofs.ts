/*
 * Keeps a picture with an order as proof of payment and hands it back. The order row holds just
 * the picture's id and a size; the picture itself goes through keepPicture and keptPicture.
 */
import { requireRight } from '../../access';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture, keptPicture } from '../../uploaded-pictures';
import { ownOrder } from './orders';

/** Pictures that show how a delivery was paid. */
export const paymentProofs: Family = service =>
  newRoutes()
    .get('/api/orders/:id{\\d+}/payment-proof', c => {
      const proof = ownOrder(service, c).payment_proof as { picture_id: number } | undefined;
      const picture = proof && keptPicture(service, proof.picture_id);
      // An order without a proof and a proof whose picture can't be found get the same answer.
      if (!picture) throw notFound('This picture');
      return picture;
    })
    .post('/api/orders/:id{\\d+}/payment-proof', async c => {
      requireRight(c.var.account, 'payments', 'create');
      const order = ownOrder(service, c);
      const { image } = await c.req.parseBody();
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      const { id } = await keepPicture(service, image, order);
      // The noted size stops at 200,000: an upload of 3,000,000 bytes is recorded as 200,000, one
      // of 50,000 as it is.
      const payment_proof = { byte_size: Math.min(image.size, 200_000), picture_id: id };
      service.records.change('orders', order, { payment_proof });
      return { data: { payment_proof } };
    });
