import * as devices from '../src/devices';
import * as offline from '../src/offline';
import * as print from '../src/print';
import * as registerCatalog from '../src/register/catalog';
import * as checkout from '../src/register/checkout';
import * as ticket from '../src/register/ticket';
import { api } from '../src/shell/request/request';
import { sendBillChange, sendChange } from '../src/shell/request/send-change';
import { state } from '../src/shell/state';
import '../src/shell/app.script';

/** The main page's operations, for tests of what has no screen. */
const offered = { api, checkout, devices, offline, print, registerCatalog, sendBillChange, sendChange, state, ticket };
globalThis.operations = offered;

declare global {
  var operations: typeof offered;
}
