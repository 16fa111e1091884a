/*
 * Gives each outlet one record per distinct, non-empty group name among its variants, numbered
 * from the outlet's first id in order of appearance.
 */
import { firstId } from './catalog';
import type { MoreRows } from './more-rows';

/** Every group that some variant names. */
export const variantGroups: MoreRows = ({ outlets }) => ({
  'variant-groups': outlets.flatMap(({ outlet, catalog }) => {
    const names = [...new Set(catalog.variants.map(({ group_name }) => group_name))].filter(name => !!name);
    return names.map((name, index) => ({ id: firstId(outlet) + index, store_id: outlet.id, name }));
  }),
});
