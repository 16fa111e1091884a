import type { Services } from '../../shared/screen/services';

export interface LibraryPage extends Pick<Services, 'api' | 'tr' | 'modal' | 'closeModal' | 'toast'> {
  host: HTMLElement;
  storeId: number;
  userId: number;
  canDelete: boolean;
  /** Between a time and what a date-time field holds, by the outlet's clocks. */
  dateInput: Services['storeDateTimeInput'];
  dateEpoch: Services['epochFromStoreDateTime'];
  timezone: string;
  isCurrent: () => boolean;
}

/** What somebody chose at an outlet. It lasts as long as the page. */
export interface LibraryView {
  page: number;
  size: number;
  type: string;
  source: string;
  recycle: boolean;
  start: string;
  end: string;
  /** Until somebody applies a range, its end follows the clock. */
  customRange: boolean;
}

export interface LibraryOrder {
  id: number;
  checkout_time: number;
  order_number: string;
  channel: string;
  source: string;
  table_names?: string;
  guest_count: number;
  quantity: number;
  subtotal: number;
  items_discount: number;
  order_discount: number;
  points_amount: number;
  extra_fee: number;
  delivery_fee: number;
  tax_total: number;
}

const DAY_MS = 86_400_000;
const MINUTE_MS = 60_000;

const views = new Map<string, LibraryView>();

export function viewOf({ userId, storeId, dateInput }: LibraryPage): LibraryView {
  const key = `${userId}:${storeId}`;
  const end = dateInput(Date.now() + MINUTE_MS);
  const start = `${dateInput(Date.now() - 90 * DAY_MS).slice(0, 10)}T00:00`;
  const view = views.get(key) ?? {
    page: 1,
    size: 20,
    type: 'all',
    source: 'all',
    recycle: false,
    start,
    end,
    customRange: false,
  };
  if (!view.customRange) view.end = end;
  views.set(key, view);
  return view;
}
