import type { CashierProfile, Member, Order, Store } from '../../../src/shared/records';
import type { Catalog } from './catalog';
import type { DemoUser, Row } from './demo-business';
import { guestReviews } from './guest-reviews';
import { guestsWaiting } from './guests-waiting';
import { importedWork } from './imported-work';
import { onlineServices } from './online-services';
import { outletFaces } from './outlet-faces';
import { printJobs } from './print-jobs';
import { providerWork } from './provider-work';
import { receivables } from './receivables';
import { requestLog } from './request-log';
import { reservations } from './reservations';
import { shifts } from './shifts';
import { smallBooks } from './small-books';
import { staffShifts } from './staff-shifts';
import { stock } from './stock';
import { stockDocuments } from './stock-documents';
import { variantGroups } from './variant-groups';

/** The demo business as it stands, for rows that tell more about it. */
export interface DemoStory {
  now: number;
  outlets: OutletStory[];
  members: Member[];
  users: DemoUser[];
}

export interface OutletStory {
  outlet: Store;
  catalog: Catalog;
  /** The last weeks, and the guests that are being served. */
  orders: Order[];
  registerProfile: CashierProfile;
}

/** Rows by their type, each with the `store_id` or `company_id` that it belongs to. */
export type MoreRows = (story: DemoStory) => Record<string, Row[]>;

/** A subsystem's own demo data is a file in this folder and its name here. */
export const moreRows: MoreRows[] = [
  receivables,
  printJobs,
  stock,
  stockDocuments,
  guestReviews,
  shifts,
  guestsWaiting,
  smallBooks,
  importedWork,
  onlineServices,
  reservations,
  outletFaces,
  staffShifts,
  variantGroups,
  requestLog,
  providerWork,
];
