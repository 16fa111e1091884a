/*
 * Publishes the combo functions as one frozen global, through which the combo editor calls them
 * without importing the builder.
 */
import { bind, collect, render } from './combo-builder';
import { mountReference } from './combo-form';
import { candidatesFor, filterCandidates, groupsFrom } from './combo-model';

const comboCatalog = Object.freeze({
  render,
  bind,
  collect,
  groupsFrom,
  candidatesFor,
  filterCandidates,
  mountReference,
});
globalThis.NalvoComboCatalog = comboCatalog;

declare global {
  var NalvoComboCatalog: typeof comboCatalog | undefined;
}
