/*
 * Holds the fields of each record form as plain data under the record's type, with the tax form
 * kept apart. An entry is read by position: key, label, kind and, where the field must be filled
 * in, a closing 1. Some kinds carry their choices after a colon, as the attendance radius does
 * with its five distances. The table is checked against the record types where it is written, but
 * its declared type takes any string as a key, so a caller has to reckon with a type that has no
 * entry.
 */
import type { Category, Employee, Reservation, Topping } from '../../../shared/records';
import type { RowTypes } from '../lists/resource-lists';

/**
 * A field of a record's form: the key that it reads and writes, its label, how it is drawn, and whether it must be
 * filled in. A key that begins with "_" names a field that stands for several values.
 */
export type FieldDefinition<Name extends string = string> = readonly [
  name: Name,
  label: string,
  kind: string,
  required?: 1,
];

/**
 * Allows as a key either a property of the record or any name with a leading underscore, which the
 * record needn't have. So "price" in the form of toppings has to be a property of Topping, while
 * "_image" passes by its underscore alone. A key that is neither doesn't compile. Label and kind
 * stay plain strings: a mistyped kind or choice in a select isn't noticed by the compiler.
 */
type FieldOf<Row> = FieldDefinition<(keyof Row & string) | `_${string}`>;

/** A password is only ever sent. */
type Account = Employee & { password: string };

/**
 * Pairs each record type with the record whose properties its form may name. A type that is added
 * to the table but is missing here is an excess key and doesn't compile, so a new form may need a
 * line here first. The other way round is allowed: a type can stand here without having a form.
 * Both account types are taken out of RowTypes and declared below with a record that has a
 * password.
 */
interface EditedRecords extends Omit<RowTypes, 'users' | 'provider-users'> {
  /**
   * Topping categories are checked against this same record, so description, color and sort_order
   * have to be properties of Category, though the form of categories doesn't ask for them.
   */
  categories: Category;
  toppings: Topping;
  'topping-categories': Category;
  /**
   * Employee alone needn't have a password; Account adds it, and that lets both account forms name
   * the field. The form of provider users asks for less: it has no permission profile and no work
   * view.
   */
  users: Account;
  'provider-users': Account;
  /**
   * Stores, shifts, members and the other types of the table that aren't named in this interface
   * come from RowTypes.
   */
  reservations: Reservation;
}

/**
 * Shared by the forms that can be switched off under this key, so a change here reaches all of
 * them. Without "as const" it would be an array of strings of unknown length, which doesn't fit a
 * field definition. There is no closing 1, so the box may stay unticked. Promotions have "enabled"
 * instead, and shifts and reservations a status.
 */
const ACTIVE = ['active', 'Active', 'checkbox'] as const;

/** What the forms of records ask for, in this order. */
export const formDefinitions: Readonly<Record<string, readonly FieldDefinition[]>> = {
  stores: [
    ['_outlet_logo', 'Outlet logo', 'outlet-logo'],
    ['name', 'Store name', 'text', 1],
    ['province', 'Province', 'province'],
    ['city', 'City / regency', 'city'],
    ['address', 'Address', 'textarea'],
    ['phone', 'Phone', 'text'],
    ['email', 'Email', 'email'],
    ['timezone', 'Time zone', 'timezone', 1],
    ['daily_closing_time', 'Daily closing', 'time'],
    ['attendance_enabled', 'GPS shift attendance', 'checkbox'],
    ['attendance_radius_m', 'Attendance radius (metres)', 'select:50,100,150,200,300'],
    ['_outlet_location', 'Outlet GPS location', 'outlet-location'],
    ACTIVE,
  ],
  categories: [
    ['name', 'Category name', 'text', 1],
    ['bilingual_name', 'Name in other language (optional)', 'alternate-name'],
    ['parent_category_id', 'Sub-category', 'parent-category'],
    ACTIVE,
  ],
  toppings: [
    ['name', 'Topping name', 'text', 1],
    ['category_id', 'Topping category', 'topping-category'],
    ['description', 'Description', 'textarea'],
    ['price', 'Price', 'money'],
    ['_image', 'Picture', 'file'],
  ],
  'topping-categories': [
    ['name', 'Topping category name', 'text', 1],
    ['parent_category_id', 'Parent topping category (optional)', 'topping-parent'],
    ['description', 'Description', 'textarea'],
    ['color', 'Colour', 'color'],
    ['sort_order', 'Sort order', 'number'],
    ACTIVE,
  ],
  units: [
    ['name', 'Unit name', 'text', 1],
    ['symbol', 'Symbol', 'text', 1],
    ['unit_type', 'Type', 'select:weight,volume,count,custom'],
  ],
  'ingredient-categories': [
    ['name', 'Category name', 'text', 1],
    ['code', 'Category code', 'text'],
    ['description', 'Description', 'textarea'],
    ['color', 'Colour', 'color'],
    ['sort_order', 'Sort order', 'number'],
    ACTIVE,
  ],
  ingredients: [
    ['_image', 'Pictures · maximum 5, compressed to 200 KB', 'file'],
    ['name', 'Ingredient name', 'text', 1],
    ['category_id', 'Ingredient category', 'ingredient-categories'],
    ['unit_id', 'Unit', 'units', 1],
    ['sku', 'Ingredient code / SKU', 'text'],
    ['cost_per_unit', 'Cost per unit', 'money'],
    ['stock_quantity', 'Opening / current stock', 'number'],
    ['low_stock_threshold', 'Low-stock threshold', 'number'],
    ACTIVE,
  ],
  suppliers: [
    ['name', 'Supplier name', 'text', 1],
    ['code', 'Code', 'text'],
    ['province', 'Province', 'province'],
    ['city', 'City / regency', 'city'],
    ['district', 'District', 'text'],
    ['address', 'Address', 'textarea'],
    ['contact_first_name', 'Contact first name', 'text'],
    ['contact_last_name', 'Contact last name', 'text'],
    ['phone', 'Phone', 'text'],
    ['email', 'Email', 'email'],
    ACTIVE,
  ],
  fees: [['_fee', 'Extra Fee', 'extra-fee-settings']],
  'table-groups': [
    ['name', 'Group name', 'text', 1],
    ['description', 'Description', 'textarea'],
    ['menu_restricted', 'Restrict table menu (QR and POS)', 'checkbox'],
    ACTIVE,
  ],
  members: [
    ['name', 'Member name', 'text', 1],
    ['phone', 'Phone', 'member-phone', 1],
    ['email', 'Email', 'email'],
    ['date_of_birth', 'Birthday', 'date'],
    ['level_id', 'Loyalty tier (optional)', 'member-levels'],
    ['points_balance', 'Company point balance', 'amount'],
    ACTIVE,
  ],
  'member-levels': [
    ['name', 'Loyalty tier name', 'text', 1],
    ['minimum_spend', 'Minimum spend', 'money'],
    ['point_multiplier', 'Point multiplier', 'number'],
  ],
  promotions: [
    ['name', 'Promotion name', 'text', 1],
    ['scope', 'Apply to', 'select:order,item'],
    ['discount_type', 'Discount type', 'select:percentage,fixed'],
    ['value', 'Discount value', 'amount', 1],
    ['max_discount', 'Maximum discount', 'money'],
    ['minimum_spend', 'Minimum spend', 'money'],
    ['weekdays', 'Weekdays (0 Sun – 6 Sat)', 'weekdays'],
    ['start_time', 'Start time', 'time'],
    ['end_time', 'End time', 'time'],
    ['auto_apply', 'Auto apply', 'checkbox'],
    ['stackable', 'Stackable', 'checkbox'],
    ['enabled', 'Enabled', 'checkbox'],
  ],
  users: [
    ['name', 'Name', 'text', 1],
    ['email', 'Email', 'email', 1],
    ['phone', 'Phone', 'text'],
    ['role', 'Base role', 'select:staff,supervisor,manager,admin_store'],
    ['role_profile_id', 'Custom permission profile', 'roles'],
    ['work_mode', 'Restricted work view', 'select:auto,cashier,kitchen,delivery,backoffice'],
    ['password', 'Password', 'password'],
    ['employee_number', 'Employee number', 'text'],
    ['nik', 'NIK (optional)', 'text'],
    ['dob', 'Date of birth', 'date'],
    ACTIVE,
  ],
  'provider-users': [
    ['name', 'Name', 'text', 1],
    ['email', 'Email', 'email', 1],
    ['phone', 'Phone', 'text'],
    ['role', 'Role', 'select:admin_operation_provider,admin_it_provider'],
    ['password', 'Password', 'password'],
    ['employee_number', 'Employee number', 'text'],
    ACTIVE,
  ],
  shifts: [
    ['user_id', 'Team member', 'users', 1],
    ['shift_date', 'Shift date', 'date', 1],
    ['start_time', 'Start time', 'time', 1],
    ['end_time', 'End time', 'time', 1],
    ['status', 'Status', 'select:scheduled,checked_in,completed,absent,cancelled'],
    ['notes', 'Notes', 'textarea'],
  ],
  reservations: [
    ['customer_name', 'Guest name', 'text', 1],
    ['customer_phone', 'Phone', 'text', 1],
    ['customer_email', 'Email', 'email'],
    ['member_id', 'Member (optional)', 'members'],
    ['table_id', 'Table (optional)', 'tables'],
    ['party_size', 'Party size', 'number', 1],
    ['reservation_time', 'Reservation date & time', 'datetime-local', 1],
    ['duration_minutes', 'Duration (minutes)', 'number'],
    ['status', 'Status', 'select:pending,confirmed,seated,completed,cancelled,no_show'],
    ['notes', 'Notes', 'textarea'],
  ],
} satisfies { [Type in keyof EditedRecords]?: readonly FieldOf<EditedRecords[Type]>[] };

/** Taxes are fees with a form of their own. */
export const taxDefinition: readonly FieldDefinition[] = [['_tax_settings', 'Taxes', 'tax-settings']];
