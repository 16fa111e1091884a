/*
 * Gathers the type list and the functions of the table screens into one frozen object and
 * publishes it globally as `NalvoTableManagement`, for code that doesn't import them.
 */
import { openArea } from './area-editor';
import { editor, openTable } from './table-editor';
import { filtered, typeOf, types } from './table-types';
import { mount, rowsMarkup, workspace } from './table-workspace';

const tableManagement = Object.freeze({
  types,
  typeOf,
  filtered,
  workspace,
  rowsMarkup,
  editor,
  mount,
  openTable,
  openArea,
});
globalThis.NalvoTableManagement = tableManagement;

declare global {
  var NalvoTableManagement: typeof tableManagement | undefined;
}
