import { accounts } from './families/accounts';
import { catalog } from './families/catalog';
import { consoles } from './families/consoles';
import { customer } from './families/customer';
import { inventory } from './families/inventory';
import { loyalty } from './families/loyalty';
import { migration } from './families/migration';
import { orders } from './families/orders';
import { register } from './families/register';
import { reports } from './families/reports';
import { settings } from './families/settings';
import { site } from './families/site';
import { staff } from './families/staff';
import type { Subsystem } from './subsystem';

/** What the service answers, a folder each; subsystem.ts shows what stands in one. */
export const subsystems: Subsystem[] = [
  ...[site, accounts, register, orders, catalog, inventory, loyalty],
  ...[settings, staff, reports, customer, consoles, migration],
];
