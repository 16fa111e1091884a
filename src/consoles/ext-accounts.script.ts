/*
 * Puts `mount` on the global object, where scripts that import nothing can call it.
 */
import { mount } from './staff/ext-accounts';

const extAccounts = { mount };
globalThis.KuvoExtAccounts = extAccounts;

declare global {
  var KuvoExtAccounts: typeof extAccounts | undefined;
}
