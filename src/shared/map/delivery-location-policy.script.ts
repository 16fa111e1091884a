/*
 * Puts the coordinate check and the distance on one frozen global object for scripts.
 */
import { distance, point } from './location-policy';

const deliveryLocationPolicy = Object.freeze({ point, distance });
globalThis.NalvoDeliveryLocationPolicy = deliveryLocationPolicy;

declare global {
  var NalvoDeliveryLocationPolicy: typeof deliveryLocationPolicy | undefined;
}
