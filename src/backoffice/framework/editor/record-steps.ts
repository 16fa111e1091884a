import type { Markup } from '../../../shared/page/html';
import { outletSteps } from './outlet/outlet-steps';
import type { RecordBody, RecordEdit } from './record-edit';
import type { RecordRow } from './record-row';
import { categorySteps } from './steps/categories';
import { reservationSteps } from './steps/reservations';
import { supplierSteps } from './steps/suppliers';
import { tableGroupSteps } from './steps/table-groups';
import { toppingSteps } from './steps/toppings';
import { userSteps } from './steps/users';

/** What a type's form has beyond its fields. Types that need none have no entry below. */
export interface RecordSteps {
  /** Further lists that its form needs. */
  lists?: readonly string[];
  /** What a new record begins with. */
  defaults?: () => RecordRow;
  /** What else must be read before the form is drawn. */
  read?: (id: number) => Promise<RecordRow>;
  /** Stands after the fields and the names in other languages. */
  sections?: (edit: RecordEdit) => Markup;
  bind?: (form: HTMLFormElement, edit: RecordEdit) => void;
  /** What stops a save before anything is sent. */
  check?: (form: HTMLFormElement, edit: RecordEdit) => string | null;
  /** Puts right what is sent. */
  body?: (body: RecordBody, form: HTMLFormElement) => void;
  /** Saves what the record itself doesn't carry. */
  afterSave?: (saved: RecordRow, form: HTMLFormElement) => Promise<unknown>;
}

export const recordSteps: Readonly<Partial<Record<string, RecordSteps>>> = {
  categories: categorySteps,
  'ingredient-categories': { defaults: () => ({ color: '#0969b5' }) },
  reservations: reservationSteps,
  stores: outletSteps,
  suppliers: supplierSteps,
  'table-groups': tableGroupSteps,
  toppings: toppingSteps,
  users: userSteps,
};
