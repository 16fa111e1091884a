import { rememberCatalog, savedCatalog } from './saved-menu';

const customerSubmit = { rememberCatalog, savedCatalog };
globalThis.KuvoCustomerSubmit = customerSubmit;

declare global {
  var KuvoCustomerSubmit: typeof customerSubmit | undefined;
}
