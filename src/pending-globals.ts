import type { OnlineServicePage } from './backoffice/framework/classic/online-service';
import type { CategoryOrder, ModifierOrder } from './backoffice/framework/sections/catalog/order-saving';
import type { DocumentsPage, StockPage } from './backoffice/framework/stock-workspaces';
import type { TablesPage } from './backoffice/framework/store-operations';
import type { Markup } from './shared/html';
import type { SalesType } from './shared/records';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;
  /* The back office's editor of extra fees, with its own words in each language. */
  var NalvoFeeEditor:
    | { copy(language: string): { on: string; off: string }; guide?(language: string): Markup }
    | undefined;

  /* The back office's tree of categories, and its lists of variants and toppings. */
  var NalvoCategoryCatalog:
    | { mount(host: HTMLElement, categories: readonly object[], options: CategoryTreeOptions): number }
    | undefined;
  var NalvoModifierCatalog: { mount(list: ModifierList): number } | undefined;

  /* The back office's pages of ingredients, of stock documents, and of queue and blacklist. */
  var NalvoIngredientWorkspace:
    | { create(page: StockPage): { render(view: string, force: boolean): Promise<unknown> } }
    | undefined;
  var NalvoTrackingDocuments:
    | { create(page: DocumentsPage): { render(movement: 'in' | 'out' | 'opname', force: boolean): Promise<unknown> } }
    | undefined;
  var NalvoOnlineServiceSettings: { render(page: OnlineServicePage): Promise<unknown> } | undefined;

  /* The back office's tables and areas. */
  var NalvoTableManagement: { mount(page: TablesPage): Promise<unknown> } | undefined;

  /* The back office's editor of multi-menus. */
  var NalvoMultiMenuEditor:
    | {
        /** The choice of a sales type and its menu, for the forms of others; the chosen id stands in "sales_type_id". */
        salesTypeFields(types: SalesType[], chosen: SalesType | undefined, esc: Escape, tr: Translate): Markup;
        bindSalesTypeFields(
          form: HTMLFormElement,
          types: SalesType[],
          esc: Escape,
          tr: Translate,
          onChange: () => void,
        ): void;
      }
    | undefined;

  /* Pictures of the item editor, and those that wait to be saved. */
  var NalvoItemPictures:
    | {
        snapshot(form: HTMLFormElement): { files: File[]; removedIds?: number[] } | null | undefined;
        cleanup(form: HTMLFormElement): void;
      }
    | undefined;

  /* The assistant's voice. */
  var KuvoCompanion:
    | {
        animate(
          element: HTMLElement,
          options: { label: string; skipLabel: string; reserveSpace: boolean },
        ): { finish: () => void; cancel: () => void };
      }
    | undefined;
}

interface CategoryTreeOptions {
  expanded: readonly number[];
  query: string;
  tr: Translate;
  canUpdate: boolean;
  canDelete: boolean;
  disabled: boolean;
  onExpand: (id: number) => void;
  onReorder: (order: CategoryOrder, movedId: number) => Promise<void>;
}

interface ModifierList {
  railHost: HTMLElement;
  tableHost: HTMLElement;
  records: readonly object[];
  options: object;
  onSelect: (value: string) => void;
  onNewGroup: () => void;
  onEditGroup: (id: number) => void;
  onReorder: (order: ModifierOrder, movedId: number) => Promise<void>;
}

type Escape = (value: unknown) => string;

type Translate = (text: unknown) => string;

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;
