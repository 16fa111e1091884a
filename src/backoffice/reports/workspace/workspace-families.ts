/*
 * Lists the report families with their tabs, the resources each tab needs and the choices its
 * filter offers. It is plain data with no behaviour: a family is looked up by its key, and its
 * tabs stand in a fixed order.
 */
import type { Resource } from '../../../shared/records';

interface Tab {
  id: string;
  title: string;
  needs: readonly Resource[];
  /** Choices of its filter: the field, its label, and the list of the reply. */
  choices?: readonly (readonly [name: ChoiceName, label: string])[];
}

/**
 * The field names a filter choice may use. A new choice has to be added here first, or the table
 * below does not compile.
 */
export type ChoiceName = 'sales_type' | 'multi_menu' | 'category' | 'subcategory' | 'ingredient_category';

export interface ReportFamily {
  label: string;
  tabs: readonly Tab[];
}

/**
 * Shared by both ingredient tabs. Without as const the name would widen to string and no longer
 * fit ChoiceName.
 */
const INGREDIENT_CATEGORY = [['ingredient_category', 'Ingredient Category']] as const;

/**
 * The keys are typed as plain strings, so the compiler does not notice a misspelt family. Each tab
 * names 'reports' first and then whatever else it draws on.
 */
export const families: Readonly<Record<string, ReportFamily>> = {
  'multi-outlet': {
    label: 'Multi Outlet',
    tabs: [
      { id: 'daily', title: 'Daily Sales Summary', needs: ['reports'] },
      {
        id: 'orders',
        title: 'Order History',
        needs: ['reports', 'orders'],
        choices: [
          ['sales_type', 'Sales Type'],
          ['multi_menu', 'Multi-menu'],
        ],
      },
      {
        id: 'items',
        title: 'Item Sales Summary',
        needs: ['reports', 'items'],
        choices: [
          ['category', 'Category'],
          ['subcategory', 'Subcategory'],
        ],
      },
    ],
  },
  materials: {
    label: 'Materials',
    tabs: [
      {
        id: 'ingredients',
        title: 'Ingredient Summary',
        needs: ['reports', 'ingredients'],
        choices: INGREDIENT_CATEGORY,
      },
      {
        id: 'ingredient-stock',
        title: 'Ingredients Stock Summary',
        needs: ['reports', 'ingredients'],
        choices: INGREDIENT_CATEGORY,
      },
      { id: 'suppliers', title: 'Supplier Summary', needs: ['reports', 'inventory'] },
      { id: 'inventory', title: 'Inventory Report', needs: ['reports', 'inventory', 'items'] },
    ],
  },
  handover: {
    label: 'Handover',
    tabs: [
      { id: 'shifts', title: 'Shift History', needs: ['reports', 'users'] },
      { id: 'attendance', title: 'Attendance report', needs: ['reports', 'users'] },
    ],
  },
};
