import type { CatalogFilter } from '../../../../shell/state-fields';
import type { CatalogRecords } from './catalog-reads';
import type { CatalogTab } from './catalog-tabs';

/** One drawn list of the catalog. The next draw makes another one. */
export interface CatalogScreen extends CatalogRecords {
  readonly tab: CatalogTab;
  /** The outlet that its records belong to. */
  readonly storeId: number | null;
  readonly filter: CatalogFilter;
  readonly host: HTMLElement;
  readonly tableHost: HTMLElement;
  /** One order at a time is saved; meanwhile nothing else moves. */
  isSaving: boolean;
  orderStatus: string;
  /** False when somebody has gone elsewhere. */
  isCurrent: () => boolean;
  /** Shows what the filter leaves. */
  refresh: () => void;
}
