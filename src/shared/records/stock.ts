import type { Flag } from './values';

// What the kitchen uses, and where it comes from

export interface Unit {
  id: number;
  name: string;
  symbol: string;
  unit_type: 'weight' | 'volume' | 'count' | 'custom';
}

export interface IngredientCategory {
  id: number;
  name: string;
  code?: string | null;
  description?: string | null;
  color?: string | null;
  sort_order?: number;
  active: Flag;
  ingredient_count?: number;
}

export interface Ingredient {
  id: number;
  store_id?: number;
  store_name?: string;
  name: string;
  sku?: string | null;
  category_id?: number | null;
  category_name?: string;
  category_code?: string | null;
  unit_id?: number | null;
  symbol?: string;
  cost_per_unit: number;
  stock_quantity: number;
  /** What there was when counting began. */
  initial_quantity?: number;
  /** Warns as soon as no more than `low_stock_threshold` is left. */
  inventory_warning_enabled?: Flag;
  low_stock_threshold: number;
  active?: Flag;
  image_url?: string | null;
}

export interface Supplier {
  id: number;
  name: string;
  code?: string | null;
  address?: string | null;
  province?: string | null;
  city?: string | null;
  district?: string | null;
  contact_first_name?: string | null;
  contact_last_name?: string | null;
  phone?: string | null;
  email?: string | null;
  active: Flag;
}
