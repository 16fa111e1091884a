import type { MenuAccess } from '../../shared/records';
import type { Services, Translate } from '../../shared/screen/services';
import type { Item } from './catalog-records';

/** Scripts of the item's form that aren't built yet, with what the form asks of them. Whoever builds one takes it out. */
declare global {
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
