import type { esc, Markup } from '../../../shared/page/html';
import type { DashboardData, Store } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';

export type { DashboardData };

type Formatters = Pick<Services, 'idr' | 'number'> & { esc: typeof esc };

/** What the dashboard is drawn with. */
export interface DashboardOptions extends Partial<Formatters> {
  lang?: string;
  locale?: string;
  /** The outlet on show, and those that the person may switch to. */
  storeId?: number | null;
  stores?: readonly (Pick<Store, 'id' | 'name'> & Partial<Pick<Store, 'daily_closing_time'>>)[];
  storeName?: string;
  /** On, if it doesn't say. */
  showCosts?: boolean;
  showMembers?: boolean;
  /** What stands at the end of the filter bar. */
  actions?: Markup;
}

/** By the outlet's clocks: 2026-03-07T21:30. */
export interface DashboardRange {
  start: string;
  end: string;
}

/** What comes of the person's choices. */
export interface DashboardCallbacks {
  /** `isMonthToDate` tells the running month from the same days when they were chosen. */
  apply(range: DashboardRange, isMonthToDate?: boolean): unknown;
  /** Back to the day so far. */
  today(): unknown;
  /** Whether the outlet is the active one afterwards. */
  switchOutlet?(id: number): Promise<boolean>;
  calendar?: Pick<Services, 'modal' | 'closeModal'> & { translate: Services['tr']; locale: string };
}

/** What the ring beside the line shows. */
export type ChartKind = 'receipts' | 'excluded' | 'types';
