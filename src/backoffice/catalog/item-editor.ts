/*
 * Reads what an item's drawer needs, draws it, and wires up checking, saving and deleting. Records
 * and scripts are fetched side by side, and nothing is drawn until both are there. One edit object
 * then carries the drawer's state: its baseline is the form as it stood once all controls were
 * mounted, and later checks compare the form with it to see what changed. The save itself is left
 * to saveItem, which gets this same object.
 */
import { fieldIn } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { closeModal, noteDialog, noteOpening } from '../../shell/dialogs/dialogs';
import { toast, withBackofficeLoading } from '../../shell/dialogs/notices';
import { noteScreen } from '../../shell/late-replies';
import { route } from '../../shell/navigation/router';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { beginCacheGeneration, resource } from '../../shell/request/request-cache';
import { lookAgainAfter } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { resourceName } from '../../shell/texts/business-texts';
import { language, tr, trAbout } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { framework } from '../../subsystems';
import type { Category, Item, ItemLabel, ProductPicture, ToppingCategory, VariantDefinition } from './catalog-records';
import { combosAtRisk } from './combos/combos-at-risk';
import { bindCatalogRelationshipControls } from './item-editor-sections';
import { itemFooter, itemFormMarkup, MOST_PICTURES } from './item-form';
import { ensureItemEditorModules } from './item-modules';
import { dataOf, type ItemRelations, readItemRelations, readSalesTypes } from './item-relations';
import { collectItemSaleSchedules } from './item-sale-windows';
import { changesSince, itemRelationshipDraft, mattersToSave } from './item-save/item-draft';
import type { ItemEdit } from './item-save/item-edit';
import { itemLists } from './item-save/item-lists';
import { itemSender, saveItem } from './item-save/save-item';
import { openedOptions } from './item-save/save-options';
import { versionsOf } from './item-save/save-variants';
import { bindSpecialItem } from './item-special';
import { itemText } from './item-text';
import { catalogOptionRow, catalogVariantGroup } from './item-variant-sections';

/** Opens an item in its drawer; without an id, a new one. Somebody who has gone elsewhere meanwhile sees nothing of it. */
export function openItemEditor(id: number | null = null): Promise<void> {
  // Taken before anything is awaited and asked once the answers are in: an opening that is no
  // longer current draws nothing.
  const isCurrent = noteOpening();
  return withBackofficeLoading(async () => {
    // The form's markup calls the global scripts without checking that they exist, so they have to
    // be loaded before drawEditor runs.
    const [sources] = await Promise.all([readSources(id), ensureItemEditorModules()]);
    if (isCurrent()) drawEditor(id, sources);
  });
}

/** All that the drawer shows. */
interface Sources {
  record: Partial<Item>;
  relations: ItemRelations;
  pictures: ProductPicture[];
  labels: ItemLabel[];
  toppingCategories: ToppingCategory[];
  categories: Category[];
  /** A new item is looked for among others when its answer was lost. */
  known: Item[];
}

async function readSources(id: number | null): Promise<Sources> {
  // All reads start together, and one failure rejects the whole, so no drawer is drawn from half
  // the data. A new item begins with a minimum order of 1, has no pictures to ask for, and reads
  // the list of items instead.
  const [record, relations, pictures, labels, toppingCategories, categories, items] = await Promise.all([
    id === null ? { min_order: 1 } : readItem(id),
    readItemRelations(id, readSalesTypes()),
    id === null ? [] : dataOf<'GET /api/{type}/{id}/images'>(`/api/items/${id}/images`),
    dataOf<'GET /api/item-labels'>(`/api/item-labels?store_id=${state.storeId}`),
    can('toppings') ? resource('topping-categories') : [],
    resource('categories'),
    id === null ? resource('items') : [],
  ]);
  return { record, relations, pictures, labels, toppingCategories, categories, known: items };
}

/** The variants of the whole outlet. */
async function readVariantDefinitions(): Promise<VariantDefinition[]> {
  const [variants, shared] = await Promise.all([
    resource('variants'),
    can('variants') ? resource('variants', false, 'shared=1') : [],
  ]);
  // Of the shared rows only those with a negative id are added: one with id -12 is kept, one with
  // id 12 is dropped.
  return [...variants, ...shared.filter(row => row.id < 0)];
}

async function readItem(id: number): Promise<Item> {
  const isIt = (item: Item) => Number(item.id) === id;
  const listed = (state.cache[`items:${state.storeId}:`] as Item[] | undefined)?.find(isIt);
  // An item in the remembered list costs no request. The answer to a request is searched as well,
  // so an empty one ends in the error below and not in an undefined record.
  const item = listed ?? (await resource('items', false, `ids=${id}`)).find(isIt);
  if (!item) throw new Error(tr('Record not found.'));
  return item;
}

function drawEditor(id: number | null, sources: Sources): void {
  const { record, relations } = sources;
  // The baseline and the options start empty because they are read from the drawn form, in bind.
  // The lists get a function instead of the id itself, so that they see an id which is set on this
  // object later, once a new item has one.
  const edit: ItemEdit = {
    type: 'items',
    id,
    record,
    storeId: state.storeId,
    lists: itemLists(() => edit.id, relations),
    known: sources.known,
    baseline: { options: new Map(), variants: '', schedules: '', fees: '', toppings: '', recipe: '' },
    options: new Map(),
    variants: versionsOf(relations.variants),
    pictureIds: new Set(sources.pictures.map(picture => Number(picture.id))),
    isHeld: false,
    isHalfSaved: false,
    lost: {},
  };
  formDialog(services, {
    id: 'resource-form',
    title: itemText('Item'),
    drawer: true,
    body: itemFormMarkup(record, relations),
    aside: itemFooter(record),
    cancel: false,
    submit: itemText('Save'),
    busy: tr('Saving…'),
    draft: form => globalThis.NalvoItemPictures?.snapshot(form),
    bind(form) {
      form.dataset['resourceType'] = 'items';
      form.closest('.modal')!.querySelector('[type="submit"]')!.id = 'save-resource';
      bindEditor(form, sources);
      // This must come after bindEditor: whatever the controls add or change while mounting
      // belongs to the baseline. Taken earlier, it would make an untouched form look edited.
      edit.baseline = itemRelationshipDraft(form);
      edit.options = openedOptions(form, relations.options);
    },
    concerns: field => mattersToSave(field, edit.baseline, field.form!),
    check: open => complaintAboutItem(open, edit),
    saver(form) {
      // Made once for each call of saver and shared by all runs of the function returned, so a
      // second try goes through the same sender as the first.
      const send = itemSender(form, edit);
      return async () => {
        await saveItem(form, edit, send);
        // Asked only after the save has ended, as the drawer may have been closed while it ran.
        return form.isConnected;
      };
    },
    saved(wasOpen) {
      if (!wasOpen) return;
      toast(trAbout(titleCase(resourceName('items')), '{x} saved.'));
      void route(true);
    },
    isHalfSaved: () => edit.isHalfSaved,
  });
}

/** What the relations' own rules have against a save. */
function complaintAboutItem(form: HTMLFormElement, { baseline }: ItemEdit): string | null {
  const changes = changesSince(baseline, itemRelationshipDraft(form));
  const files = globalThis.NalvoItemPictures?.snapshot(form)?.files ?? [];
  // Nine files pass and ten are refused. The limit comes from MOST_PICTURES, but the message has
  // its 9 written out, so the two have to be changed together.
  if (files.length > MOST_PICTURES) return tr('Choose no more than 9 images.');
  const needsSize = !!fieldIn(form, 'option_selection_required')?.checked;
  if (needsSize && !form.querySelector('.catalog-option-row'))
    return tr('Every sale needs an option, and this item has none: add a size, or switch that off.');
  try {
    // These two collectors are called for what they throw; their results are dropped here. Parts
    // that are unchanged since the opening are skipped, so an old entry that breaks a rule does
    // not block a save that leaves it alone.
    if (changes.options || changes.variants) globalThis.NalvoItemVariants?.collect(form);
    if (changes.schedules) collectItemSaleSchedules(form);
    return null;
  } catch (failure) {
    return tr((failure as Error).message);
  }
}

function bindEditor(form: HTMLFormElement, sources: Sources): void {
  const { record, relations, categories, toppingCategories } = sources;
  const storeId = Number(state.storeId);
  const onError = (message: string) => toast(tr(message), 'error');
  bindCatalogRelationshipControls(form, 'items');
  // Scanners end with Enter, which would save an item that is half filled in.
  form.addEventListener('keydown', event => {
    // Only inputs are held back: Enter still starts a new line in a textarea and still presses a
    // focused button.
    if (event.key === 'Enter' && (event.target as Element).matches('input:not([type="file"])')) event.preventDefault();
  });
  globalThis.NalvoItemPictures?.mount(form, {
    images: sources.pictures,
    language: language(),
    name: record.name ?? '',
    maxImages: MOST_PICTURES,
    onError,
  });
  globalThis.NalvoItemPictures?.mountControls(form);
  globalThis.NalvoItemLabels?.mount(form, {
    labels: sources.labels,
    storeId,
    api,
    layout: 'reference',
    onError,
    canCreate: can('items', 'create'),
  });
  bindSpecialItem(form, record);
  const { salesTypes, toppings } = relations;
  // The shortcut below compares whole addresses, so this text has to equal the one that the
  // mounted script asks for; if it differs, the request simply goes out. People without the right
  // to orders are excluded there, because their list was never read and is empty.
  const salesTypesAddress = `/api/sales-types?store_id=${storeId}`;
  globalThis.NalvoReferenceItemEditor?.mount(form, {
    record,
    categories,
    toppings,
    toppingCategories,
    storeId,
    tr,
    idr,
    onError,
    variantDefinitions: readVariantDefinitions,
    // They have been read for this form already.
    api: ((path, options) =>
      path === salesTypesAddress && !options && can('orders')
        ? Promise.resolve({ data: salesTypes })
        : api(path, options)) as typeof api,
    optionMarkup: catalogOptionRow,
    groupMarkup: catalogVariantGroup,
    canCreateFee: can('fees', 'create'),
    canCreateCategory: can('categories', 'create'),
    reloadCategories: () => resource('categories', true),
    onCategoriesChange(rows) {
      // Stored under the outlet that was current when the form was bound, even if state.storeId
      // has changed since. For outlet 5 the key is "categories:5:", with nothing after the last
      // colon.
      state.cache[`categories:${storeId}:`] = rows;
    },
    onDelete: deleteItem,
    deletionNote: id => combosAtRisk([id]),
  });
}

/** On a slow line, somebody may have gone on to the next one. */
async function deleteItem(id: number): Promise<void> {
  // Both have to be noted before the request. They are asked separately, because a drawer can be
  // closed while the catalog behind it is still on screen and needs to be drawn again.
  const [isOpen, isHere] = [noteDialog(), noteScreen()];
  try {
    await api(`/api/resources/items/${id}`, { method: 'DELETE' });
    if (isOpen()) closeModal(true);
    // This stands outside both conditions, since remembered lists may hold the deleted item
    // wherever the user is by now. It also comes before the redraw, which would otherwise start
    // from those lists.
    beginCacheGeneration();
    if (isHere()) await framework.renderCatalog(true);
  } catch (failure) {
    lookAgainAfter(failure);
    toast(tr((failure as Error).message), 'error');
  }
}
