import { menus } from './operations-kinds';
import { render } from './operations-reports';

const operationsReports = Object.freeze({ menus, render });
globalThis.NalvoOperationsReports = operationsReports;

declare global {
  /* An outlet's orders, payments and other money. */
  var NalvoOperationsReports: typeof operationsReports | undefined;
}
