/*
 * Makes order submission and the kept menu reachable to the page through one global object.
 */
import { create } from './order-submission';
import { rememberCatalog, savedCatalog } from './saved-menu';

const customerSubmit = { create, rememberCatalog, savedCatalog };
globalThis.KuvoCustomerSubmit = customerSubmit;

declare global {
  var KuvoCustomerSubmit: typeof customerSubmit | undefined;
}
