/*
 * Gathers the subsystems as whole module namespaces and registers them under fixed names, through
 * which other code, such as the register's clicks, calls them without importing their modules
 * directly.
 */
import * as products from '../backoffice/catalog';
import * as framework from '../backoffice/framework';
import * as inventory from '../backoffice/inventory';
import * as loyalty from '../backoffice/loyalty';
import * as reports from '../backoffice/reports';
import * as settings from '../backoffice/settings';
import * as bridge from '../bridge';
import * as consoles from '../consoles';
import * as devices from '../devices';
import * as offline from '../offline';
import * as orders from '../orders';
import * as print from '../print';
import * as registerCatalog from '../register/catalog';
import * as checkout from '../register/checkout';
import * as ticket from '../register/ticket';
import * as workspace from '../register/workspace';
import { connect } from '../subsystems';

/** Opens the doors between the subsystems, and to the register's views; the main page does this before anything else. */
export function connectSubsystems(): void {
  // The keys are the names that importers of `../subsystems` use, so renaming one breaks them.
  connect({
    registerCatalog,
    ticket,
    checkout,
    workspace,
    offline,
    print,
    devices,
    orders,
    bridge,
    framework,
    products,
    inventory,
    loyalty,
    settings,
    reports,
    consoles,
  });
  // Comes after `connect`, so the views find the registered subsystems when they are connected.
  registerCatalog.connectViews();
}
