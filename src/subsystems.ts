/**
 * The doors between the subsystems of the main page's script. `ticket.refreshCart()` says whom it asks,
 * nothing depends on load order, and a test connects doubles for the operations that it needs.
 */
export interface Subsystems {
  registerCatalog: typeof import('./register/catalog');
  ticket: typeof import('./register/ticket');
  checkout: typeof import('./register/checkout');
  workspace: typeof import('./register/workspace');
  offline: typeof import('./offline');
  print: typeof import('./print');
  devices: typeof import('./devices');
  orders: typeof import('./orders');
  bridge: typeof import('./bridge');
  framework: typeof import('./backoffice/framework');
  products: typeof import('./backoffice/catalog');
  inventory: typeof import('./backoffice/inventory');
  loyalty: typeof import('./backoffice/loyalty');
  settings: typeof import('./backoffice/settings');
  reports: typeof import('./backoffice/reports');
  consoles: typeof import('./consoles');
}

export let registerCatalog: Subsystems['registerCatalog'];
export let ticket: Subsystems['ticket'];
export let checkout: Subsystems['checkout'];
export let workspace: Subsystems['workspace'];
export let offline: Subsystems['offline'];
export let print: Subsystems['print'];
export let devices: Subsystems['devices'];
export let orders: Subsystems['orders'];
export let bridge: Subsystems['bridge'];
export let framework: Subsystems['framework'];
export let products: Subsystems['products'];
export let inventory: Subsystems['inventory'];
export let loyalty: Subsystems['loyalty'];
export let settings: Subsystems['settings'];
export let reports: Subsystems['reports'];
export let consoles: Subsystems['consoles'];

export function connect(all: Subsystems): void {
  ({ registerCatalog, ticket, checkout, workspace, offline, print, devices, orders } = all);
  ({ bridge, framework, products, inventory, loyalty, settings, reports, consoles } = all);
}

type Doubles = { [Name in keyof Subsystems]?: Partial<Subsystems[Name]> };

/** For tests: doors with just the operations that the test gives; any other call fails by its name. */
export function connectDoubles(doubles: Doubles): void {
  const door = (name: string) =>
    new Proxy((doubles[name as keyof Subsystems] ?? {}) as Record<string, unknown>, {
      get(operations, operation) {
        if (operation in operations) return operations[operation as string];
        throw new Error(`The test uses ${name}.${String(operation)} but connects no double for it.`);
      },
    });
  connect(new Proxy({}, { get: (_all, name) => door(String(name)) }) as Subsystems);
}
