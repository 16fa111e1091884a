/*
 * Puts the pickup point editor's mount on globalThis, frozen, for the delivery settings.
 */
import { mount } from './delivery-origin-editor';

const deliveryOriginEditor = Object.freeze({ mount });
globalThis.NalvoDeliveryOriginEditor = deliveryOriginEditor;

declare global {
  var NalvoDeliveryOriginEditor: typeof deliveryOriginEditor | undefined;
}
