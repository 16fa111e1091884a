import type { Subsystem } from '../../subsystem';
import { saleViews } from './sale-views';

/** What the outlets sold and took. Each figure has one query. */
export const reports: Subsystem = { views: saleViews, reports: [] };
