export { openComboEditor } from './combos/combo-editor';
export { combosAtRisk } from './combos/combos-at-risk';
export { openItemEditor } from './item-editor';
