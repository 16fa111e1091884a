import type { CategoryTreeRow } from '../../../shared/catalog/category-tree';
import type { Topping } from '../../../shared/records';
import type { Services, Translate } from '../../../shared/screen/services';
import type { NamedVariantGroup, VariantDefinition } from '../catalog-records';

/** A variant or a topping, as the outlet's list has it. */
export type Modifier = Pick<VariantDefinition, 'id' | 'name'> &
  Partial<Omit<VariantDefinition, 'id' | 'name'>> &
  Partial<Pick<Topping, 'category_id' | 'price' | 'image_url'>>;

export interface ModifierOptions {
  type: 'variants' | 'toppings';
  /** A group or category by its id, "ungrouped" or "uncategorised"; empty for all. */
  selected?: string;
  query?: string;
  groups?: readonly NamedVariantGroup[];
  /** Of toppings, each right below its parent. */
  categories?: readonly CategoryTreeRow[];
  tr?: Translate;
  idr?: Services['idr'];
  canCreateGroup?: boolean;
  canEditGroup?: boolean;
  canUpdate?: boolean;
  canDelete?: boolean;
  /** An order is being saved. */
  disabled?: boolean;
}
