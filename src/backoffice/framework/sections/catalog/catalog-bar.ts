/*
 * Builds the top of a catalogue page, its head with the buttons and the row of filters, as markup
 * alone. Nothing here listens or filters: buttons and fields carry data attributes by which other
 * code finds them. The tab decides which parts appear, and the person's rights decide about the
 * buttons.
 */
import { Search } from 'lucide';
import { html, type Markup, raw } from '../../../../shared/page/html';
import { icon } from '../../../../shared/page/icon';
import type { Choice } from '../../../../shared/screen/fields';
import { can } from '../../../../shell/permissions';
import { catalogTerms, resourceName } from '../../../../shell/texts/business-texts';
import { tr, trAbout } from '../../../../shell/texts/language';
import { categoryChoice } from '../../editor/record-choice-field';
import { pageHead, signed } from '../../page-helpers';
import { PAGE_SIZES } from './catalog-filter';
import type { CatalogRecords } from './catalog-reads';
import { type CatalogTab, catalogLists } from './catalog-tabs';

/** What the page is called, and what can be done on it. */
export function catalogHead(tab: CatalogTab): Markup {
  const { heading, subtitle } = catalogTerms();
  return pageHead(tr('Library'), tr(heading), tr(subtitle), pageActions(tab));
}

/**
 * Download needs a workbook for the tab and the right itself, import needs that right together
 * with create and update, and adding needs create. Someone who may create but not update thus sees
 * the add button without the import.
 */
function pageActions(tab: CatalogTab): Markup {
  const { right, workbook } = catalogLists[tab];
  const mayImport = can(right) && can(right, 'create') && can(right, 'update');
  // Drawn without an `href`, so it leads nowhere until an address is set on it.
  const download =
    !!workbook &&
    can(right) &&
    html`<a class="button with-sign" data-catalog-download download>${raw(signed('↓', tr('Download Excel')))}</a>`;
  const upload =
    mayImport &&
    html`<button type="button" class="button with-sign" data-action="import-catalog" data-import-resource="${tab}">${raw(signed('↑', tr('Import from Excel')))}</button>`;
  return html`${raw(download)}${raw(upload)}${raw(can(right, 'create') && addButtons(tab))}`;
}

/** On a phone two equal signs side by side keep their words. */
function addButtons(tab: CatalogTab): Markup {
  // Only the fees tab has this second button. Where it is drawn, the main button goes without the
  // `with-sign` class.
  const tax =
    tab === 'fees' &&
    html`<button type="button" class="button" data-new-tax>${raw(signed('＋', tr('Add tax')))}</button>`;
  const label = trAbout(() => tr(resourceName(tab)), 'Add {x}');
  return html`${raw(tax)}<button type="button" class="button primary${!tax && ' with-sign'}" data-new-resource="${tab}">${raw(signed('＋', label))}</button>`;
}

/** Search and choices. Each field carries the name of what it narrows the list by. */
export function filterBar(tab: CatalogTab, records: CatalogRecords): Markup {
  // Items get the search, the category and the page size; combos get the search, the code and the
  // category. A field that is not drawn cannot be read, so whoever reads the filters must expect
  // gaps.
  return html`<form class="list-filters" role="search">
    ${raw(searchField('query', tr('Name / code'), tr('Name / code')))}
    ${raw(tab === 'combos' && searchField('code', tr('Code'), tr('Filter combos by code')))}
    ${raw(tab === 'variants' && choice('variantGroup', tr('Filter by variant group'), groupChoices(records)))}
    ${raw(hasCategories(tab) && choice('category', tr('Filter by category'), categoryChoices(tab, records)))}
    ${raw(
      tab === 'items' &&
        choice(
          'pageSize',
          tr('Items per page'),
          PAGE_SIZES.map(size => ({ value: size, label: String(size) })),
          true,
        ),
    )}
    ${raw(tab === 'ingredients' && choice('inventoryScope', tr('Inventory view'), INVENTORY_VIEWS(), true))}
    <span class="quiet count" role="status"></span>
  </form>`;
}

/**
 * Tells which tabs get the category filter; ingredients, for one, do not.
 */
const hasCategories = (tab: CatalogTab) => tab === 'items' || tab === 'combos' || tab === 'toppings';

/**
 * The label element holds just an icon, so `aria-label` gives the field its name for screen
 * readers.
 */
function searchField(name: string, placeholder: string, label: string): Markup {
  return html`<label class="field search">${raw(icon(Search))}<input type="search" data-filter="${name}" placeholder="${placeholder}" aria-label="${label}" autocomplete="off"></label>`;
}

/** The label stands in front where the choices don't say what they are. */
function choice(name: string, label: string, choices: readonly Choice[], showsLabel = false): Markup {
  // Names that people gave their own records are marked so that they are not translated; the fixed
  // choices have already been through `tr`.
  const options = choices.map(
    option => html`<option value="${option.value}"${option.isName && ' data-no-translate'}>${option.label}</option>`,
  );
  // The label is in the markup either way. The `unseen` class is used where the first choice
  // already says what the list is about, as "Category (View All)" does.
  return html`<label class="field"><span class="${showsLabel ? 'quiet' : 'unseen'}">${label}</span><select data-filter="${name}" aria-label="${label}">${raw(options)}</select></label>`;
}

/**
 * The empty value comes first and so is the one selected at the start, meaning no narrowing.
 * "ungrouped" is a word among ids, for variants without a group.
 */
function groupChoices({ groups }: CatalogRecords): Choice[] {
  return [
    { value: '', label: tr('Variant group (View All)') },
    ...groups.map(({ id, name }) => ({ value: id, label: name, isName: true })),
    { value: 'ungrouped', label: tr('Ungrouped') },
  ];
}

/**
 * Toppings have no recommended choice. "recommended" and "uncategorised" stand beside the ids of
 * real categories, so the filter has to tell these words from ids.
 */
function categoryChoices(tab: CatalogTab, { categories }: CatalogRecords): Choice[] {
  const recommended = { value: 'recommended', label: `★ ${tr('Recommended')} · ${tr('Preset category')}` };
  return [
    { value: '', label: tr('Category (View All)') },
    ...(tab === 'toppings' ? [] : [recommended]),
    { value: 'uncategorised', label: tr('Uncategorised') },
    ...categories.map(categoryChoice),
  ];
}

/**
 * A function, so that the labels are translated when the bar is drawn and not once when the module
 * loads. It has no empty choice: a list starts with this store.
 */
const INVENTORY_VIEWS = (): Choice[] => [
  { value: 'store', label: tr('This store') },
  { value: 'company', label: tr('All company stores') },
];
