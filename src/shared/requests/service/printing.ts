import type { KitchenRevision } from '../../records';

/** A page that the service hands to a printer of the outlet: one bit a dot, in base64. */
export interface PrintedPicture {
  width: number;
  height: number;
  raster_base64: string;
  /** The plan that names the printer. */
  route_id?: string | null;
}

/** One kitchen ticket of a bill. */
export interface KitchenPrintJob {
  route_id: string;
  plan_name: string;
  printer_name: string;
  /** "combined", "total", or "line:" and the line's id. */
  segment_key: string;
  line_ids: number[];
}

/** What the kitchen is told of a bill that changed. */
export interface KitchenRevisionPlan {
  /** The outlet has kitchen plans at all. */
  enabled: boolean;
  jobs: KitchenRevisionJob[];
}

/** One ticket: the changes that a print plan takes. */
export interface KitchenRevisionJob {
  route_id: string;
  selection: KitchenRevision;
}
