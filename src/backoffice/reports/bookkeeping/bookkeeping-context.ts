import type { BookkeepingLedger } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';
import type { AppState } from '../../../shell/state-fields';

export type BookkeepingView = AppState['bookkeepingTab'];

/** What somebody has narrowed a view down to; it stays as long as the page is open. */
export interface BookkeepingFilter {
  /** Days of the outlet: YYYY-MM-DD. */
  from: string;
  to: string;
  /** Ids, or nothing for all. */
  category: string;
  expense: string;
  search: string;
  page: number;
  size: number;
}

/** What the page hands to the books each time that they are drawn. */
export interface BookkeepingContext extends Pick<Services, 'tr' | 'api' | 'modal' | 'closeModal' | 'toast'> {
  host: HTMLElement;
  data: BookkeepingLedger;
  view: BookkeepingView;
  filters: BookkeepingFilter;
  language: string;
  money: Services['idr'];
  date: Services['dateTime'];
  dateInput: Services['storeDateTimeInput'];
  epoch: Services['epochFromStoreDateTime'];
  /** The outlet that the data belongs to. */
  storeId: number;
  userName: string;
  userId?: number | undefined;
  canCreate: boolean;
  canUpdate: boolean;
  canDelete: boolean;
  /** Sends an addition under one name until it is answered, so that a lost reply doesn't book it twice. */
  send?: SendChange;
  /** After a write: everything is read and drawn anew. */
  onSaved: () => Promise<void>;
}

export type SendChange = (
  url: string,
  change: { method: 'POST' | 'PATCH' | 'DELETE'; body?: string; arrived?: () => Promise<object | undefined> },
) => Promise<unknown>;
