import type { Markup } from '../../shared/html';
import type { ChargeResult, MenuAccess, SalesRules } from '../../shared/records';
import type { Services, Translate } from '../../shared/screen/services';
import type { Fee, Item, ItemLabel } from './catalog-records';

/** Scripts of the item's form that aren't built yet, with what the form asks of them. Whoever builds one takes it out. */
declare global {
  var NalvoItemLabels:
    | {
        markup(record: Partial<Item>): Markup;
        mount(
          form: HTMLFormElement,
          options: {
            labels?: ItemLabel[];
            storeId: number;
            api: Services['api'];
            layout: 'reference';
            canCreate?: boolean;
            onError: (message: string) => void;
          },
        ): void;
      }
    | undefined;

  /* The editor of extra fees, with its own words in each language. */
  var NalvoFeeEditor:
    | {
        render(record: Partial<Fee>, language: string): Markup;
        mount(form: HTMLFormElement, language?: string): void;
        guide?(language: string): Markup;
        copy(language: string): Readonly<Record<string, string>> & { on: string; off: string };
        preview(unit: {
          fees: Fee[];
          selectedIds: number[];
          price: number;
          taxable?: boolean;
          rules?: SalesRules;
          excludedIds?: number[];
          kind?: 'item' | 'combo';
        }): ChargeResult;
      }
    | undefined;

  var NalvoItemMultiMenuPanel:
    | {
        mount(
          host: Element,
          options: {
            form: HTMLFormElement;
            record?: Partial<Item>;
            rules?: MenuAccess;
            storeId: number;
            api: Services['api'];
            language?: string;
            tr?: Translate;
          },
        ): {
          collect(): Pick<MenuAccess, 'channels' | 'sales_type_ids'>;
          refresh(): void;
          destroy(): void;
        };
      }
    | undefined;
}
