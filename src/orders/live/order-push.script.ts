/*
 * Publishes the factory of order streams on the global object, frozen.
 */
import { createOrderPush } from './order-push';

const orderPush = Object.freeze({ create: createOrderPush });
globalThis.NalvoOrderPush = orderPush;

declare global {
  var NalvoOrderPush: typeof orderPush | undefined;
}
