/*
 * Gathers the menu screens and helpers in one frozen object on globalThis, where scripts can reach
 * them without importing these modules.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import type { MultiMenu } from '../../../shared/records';
import { Assignments } from './assignments';
import { openMenuEditor } from './menu-editor';
import { drawMenuList } from './menu-list';
import { type MenuProduct, productChoices } from './menu-products';
import { bindSalesTypeFields, salesTypeFields } from './sales-type-fields';

const multiMenuEditor = Object.freeze({
  mount: drawMenuList,
  editor: openMenuEditor,
  salesTypeFields,
  bindSalesTypeFields,
  productChoices,
  // Wraps the constructor, so callers need no "new"; the menu may be left out.
  assignments: (products: readonly MenuProduct[], menu?: Pick<MultiMenu, 'all_items' | 'items'>) =>
    new Assignments(products, menu),
  categoryIds: categoryBranchIds,
});
globalThis.NalvoMultiMenuEditor = multiMenuEditor;

/**
 * The type includes undefined, so typed callers must allow for the script not being loaded.
 */
declare global {
  var NalvoMultiMenuEditor: typeof multiMenuEditor | undefined;
}
