/*
 * Puts the order payments' `render` on the global object and declares its type, so that it can be
 * reached without an import.
 */
import { render } from './order-payments';

const orderPayments = { render };
globalThis.NalvoOrderPayments = orderPayments;

declare global {
  var NalvoOrderPayments: typeof orderPayments | undefined;
}
