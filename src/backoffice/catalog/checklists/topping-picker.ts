import { html, type Markup, raw } from '../../../shared/page/html';
import type { Topping } from '../../../shared/records';
import { bindChecklist, type Checklist, type ChecklistRow, checklistMarkup } from '../../../shared/screen/checklist';
import { checklistWords } from '../../../shared/screen/checklist-texts';
import { wordsIn } from '../../../shared/texts/own-words';
import type { ToppingLink } from '../catalog-records';
import { toppingWords } from './topping-texts';

const textsIn = (language: string) => wordsIn({ ...checklistWords, ...toppingWords }, language);

/** As lists for pickers name them. */
type OfferedTopping = Pick<Topping, 'id' | 'name' | 'price'> & {
  sku?: string;
  category_name?: string;
  category_code?: string;
};

interface ToppingSection {
  toppings?: readonly OfferedTopping[];
  /** Those that the item has. */
  bound?: readonly ToppingLink[];
  language?: string;
  formatPrice?: (price: number) => string;
}

/** The add-ons in the item's form. */
export function markup({ toppings = [], bound = [], language = 'en', formatPrice = String }: ToppingSection): Markup {
  const links = new Map(bound.map(link => [Number(link.topping_id), link]));
  return checklistMarkup({
    className: 'item-topping-section topping-picker',
    texts: textsIn(language),
    rows: toppings.map(topping =>
      toppingRow(topping, links.get(Number(topping.id)), formatPrice(Number(topping.price) || 0)),
    ),
  });
}

/** What a link says besides its topping isn't changed here: it comes back as it was. */
function toppingRow(topping: OfferedTopping, link: ToppingLink | undefined, price: string): ChecklistRow {
  const { id, name, sku, category_name, category_code } = topping;
  const about = [sku, category_name].filter(Boolean).join(' · ');
  const required = Number(link?.required ?? 0) ? 1 : 0;
  return {
    isChosen: !!link,
    words: [name, sku, category_name, category_code],
    content: html`<label><input type="checkbox" class="tick-box item-topping-check" data-topping-id="${id}" data-required="${required}" data-max-quantity="${link?.max_quantity ?? 3}"${!!link && ' checked'}><span><strong>${name}</strong>${raw(about && html`<small>${about}</small>`)}</span><b>${price}</b></label>`,
  };
}

/** Makes the add-ons of a form work; nothing without them, or when they work already. */
export function bind(form: ParentNode, language = 'en'): Pick<Checklist, 'refresh'> | undefined {
  const section = form.querySelector<HTMLDetailsElement>('.topping-picker');
  const checklist = section && bindChecklist(section, textsIn(language));
  return checklist ? { refresh: checklist.refresh } : undefined;
}
