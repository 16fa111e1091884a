/*
 * Gathers the filter, the two drawing parts and mount in one object that other scripts reach
 * through globalThis.
 */
import { mount } from './modifier-catalog';
import { filtered } from './modifier-filter';
import { rail } from './modifier-rail';
import { table } from './modifier-table';

const modifierCatalog = { filtered, rail, table, mount };
globalThis.NalvoModifierCatalog = modifierCatalog;

declare global {
  var NalvoModifierCatalog: typeof modifierCatalog | undefined;
}
