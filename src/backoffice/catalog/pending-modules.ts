import type { Markup } from '../../shared/html';
import type { ChargeResult, MenuAccess, SalesRules } from '../../shared/records';
import type { Services, Translate } from '../../shared/screen/services';
import type { Category, Fee, Item, RecipeIngredient, RecipeLine, Topping, ToppingLink, Unit } from './catalog-records';

/** Scripts of the item's form that aren't built yet, with what the form asks of them. Whoever builds one takes it out. */
declare global {
  var NalvoIngredientPicker:
    | {
        markup(options: {
          ingredients?: RecipeIngredient[];
          recipe?: RecipeLine[];
          units?: Unit[];
          language?: string;
        }): Markup;
        bind(form: HTMLFormElement, language?: string): { refresh: () => void } | undefined;
        matches(text: string, query: string): boolean;
      }
    | undefined;

  var NalvoToppingPicker:
    | {
        markup(options: {
          toppings?: Topping[];
          bound?: ToppingLink[];
          language?: string;
          formatPrice?: (price: number) => string;
        }): Markup;
        bind(form: HTMLFormElement, language?: string): { refresh: () => void } | undefined;
      }
    | undefined;

  /* The editor of extra fees, with its own words in each language. */
  var NalvoFeeEditor:
    | {
        render(record: Partial<Fee>, language: string): Markup;
        mount(form: HTMLFormElement, language?: string): void;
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

  var NalvoCategoryPicker:
    | {
        mount(
          host: Element,
          options: {
            input: HTMLInputElement;
            categories: Category[];
            storeId: number;
            api: Services['api'];
            tr: Translate;
            canCreate: boolean;
            reload?: () => Promise<Category[]>;
            onCategoriesChange: (categories: Category[]) => void;
            onChange: () => void;
          },
        ): { close(options?: { focus?: boolean }): void; destroy(): void; setCategories(rows: Category[]): void };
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
