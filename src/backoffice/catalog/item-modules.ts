/*
 * Lists the scripts that an item's form needs, each with its global name, its file and the methods
 * expected of it, and has the framework load them. The item's form waits for the whole list, the
 * form of combos for its first entry alone.
 */
import { framework } from '../../subsystems';
import type { ModuleScript } from '../framework';

/** The scripts of the item's form, with what it asks of them. */
const MODULES: readonly ModuleScript[] = [
  {
    name: 'NalvoItemPictures',
    file: 'item-editor-media.js',
    methods: [
      ...['markup', 'namesMarkup', 'saleMarkup', 'taxMarkup', 'skuMarkup', 'costMarkup'],
      ...['mount', 'mountControls', 'mountCostControls', 'snapshot', 'collectControls'],
    ],
  },
  { name: 'NalvoItemLabels', file: 'item-labels.js', methods: ['markup', 'mount'] },
  { name: 'NalvoFeeEditor', file: 'fee-editor.js', methods: ['render', 'mount', 'copy', 'preview'] },
  { name: 'NalvoItemMultiMenuPanel', file: 'item-multi-menu-panel.js', methods: ['mount'] },
  { name: 'NalvoIngredientPicker', file: 'ingredient-picker.js', methods: ['markup', 'bind', 'matches'] },
  { name: 'NalvoToppingPicker', file: 'topping-picker.js', methods: ['markup', 'bind'] },
  { name: 'NalvoItemVariants', file: 'item-variants.js', methods: ['collect', 'bind'] },
  { name: 'NalvoMultiMenuPricing', file: 'multi-menu-pricing.js', methods: ['prices', 'isMenu', 'allows', 'parent'] },
  { name: 'NalvoCategoryPicker', file: 'category-picker.js', methods: ['mount'] },
  { name: 'NalvoReferenceItemEditor', file: 'reference-item-editor.js', methods: ['mount'] },
  { name: 'NalvoVariantPricing', file: 'variant-pricing.js', methods: ['priced', 'prices', 'selectionError'] },
];

/** The form of combos has pictures too. */
export function ensurePictureEditor(): Promise<void> {
  // Taken by position: NalvoItemPictures has to stay first in the list, or combos would load
  // another script in its place.
  return framework.loadResourceEditorModule(MODULES[0]!);
}

/** Makes sure that all scripts of the item's form are on the page. */
export async function ensureItemEditorModules(): Promise<void> {
  // All loads start at once. A single failure rejects the whole, and openItemEditor then draws no
  // drawer.
  await Promise.all(MODULES.map(module => framework.loadResourceEditorModule(module)));
}
