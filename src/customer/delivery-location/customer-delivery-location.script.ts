/*
 * Publishes the delivery location's markup, mount and collect as one frozen global, within reach
 * of scripts without imports.
 */
import { collect, mount } from './delivery-location';
import { markup } from './location-markup';

const customerDeliveryLocation = Object.freeze({ markup, mount, collect });
globalThis.NalvoCustomerDeliveryLocation = customerDeliveryLocation;

declare global {
  var NalvoCustomerDeliveryLocation: typeof customerDeliveryLocation | undefined;
}
