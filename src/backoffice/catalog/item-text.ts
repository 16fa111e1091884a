import { drawerWords } from '../../shared/catalog/item-drawer-texts';
import { tr } from '../../shell/texts/language';

/** Says a text in the words of the item's drawer. */
export function itemText(text: string): string {
  return drawerWords(tr)(text);
}
