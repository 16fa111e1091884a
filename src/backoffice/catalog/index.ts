export { openComboEditor } from './combos/combo-editor';
export { openItemEditor } from './item-editor';
