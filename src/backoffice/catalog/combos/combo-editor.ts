/*
 * Opens the drawer in which a combo is made, edited or deleted. All the records it needs are read
 * first and handed as one bundle to the markup and the bindings. A save goes from the check, which
 * collects the contents as a trial, to the senders, which share one `edit` record, and on to a
 * notice and a reload of the screen. Since each request may outlast the screen it was started
 * from, results are shown only where that screen or dialog is still there.
 */
import { Trash2 } from 'lucide';
import { html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { DataOf } from '../../../shared/requests/module-request';
import { formDialog } from '../../../shared/screen/form-dialog';
import { ask } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import { closeModal, noteDialog, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast, withBackofficeLoading } from '../../../shell/dialogs/notices';
import { noteScreen } from '../../../shell/late-replies';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration, resource } from '../../../shell/request/request-cache';
import { lookAgainAfter } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { resourceName } from '../../../shell/texts/business-texts';
import { language, tr, trAbout } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { chosenFeeIds } from '../catalog-fee-section';
import { bindCatalogRelationshipControls } from '../item-editor-sections';
import { MOST_PICTURES } from '../item-form';
import { ensurePictureEditor } from '../item-modules';
import { dataOf, readSalesRules, readSalesTypes } from '../item-relations';
import { type ComboSources, comboFormMarkup } from './combo-form-markup';
import { type ComboEdit, comboFeeSaver, comboSender, saveCombo } from './save-combo';

/** Opens a combo in its drawer; without an id, a new one. Somebody who has gone elsewhere meanwhile sees nothing of it. */
export function openComboEditor(id: number | null = null): Promise<void> {
  // Taken before the first wait, so that it stands for the moment of opening and not for wherever
  // the person is once the data has come.
  const isCurrent = noteOpening();
  return withBackofficeLoading(async () => {
    const [sources] = await Promise.all([readSources(id), ensurePictureEditor()]);
    if (isCurrent()) drawEditor(id, sources);
  });
}

/**
 * The keys double as the last piece of the path in `own`, and the values tell which reply belongs
 * to it.
 */
interface Parts {
  items: 'GET /api/combos/{id}/items';
  fees: 'GET /api/combos/{id}/fees';
  images: 'GET /api/{type}/{id}/images';
}

async function readSources(id: number | null): Promise<ComboSources> {
  // A new combo has nothing stored yet, so its parts are empty lists without a request.
  const own = <Part extends keyof Parts>(part: Part): Promise<DataOf<Parts[Part]> | never[]> =>
    id === null ? Promise.resolve([]) : dataOf<Parts[Part]>(`/api/combos/${id}/${part}`);
  const [combos, items, variants, options, categories, fees, linked, linkedFees, pictures, salesTypes, rules] =
    await Promise.all([
      resource('combos'),
      resource('items'),
      resource('variants'),
      resource('options'),
      resource('categories'),
      can('fees') ? resource('fees') : null,
      own('items'),
      own('fees'),
      own('images'),
      readSalesTypes(),
      readSalesRules(),
    ]);
  // A new combo starts with a minimum order of 1. Ids are compared as numbers.
  const record = id === null ? { min_order: 1 } : combos.find(combo => Number(combo.id) === id);
  // A combo missing from the list ends the opening here, before a drawer is drawn.
  if (!record) throw new Error(tr('Record not found.'));
  // Without the right to see fees the full list is null, and the fees already linked to the combo
  // take its place.
  return {
    record,
    known: combos,
    items,
    variants,
    options,
    categories,
    fees: fees ?? linkedFees,
    linked,
    linkedFees,
    pictures,
    salesTypes,
    rules,
  };
}

function drawEditor(id: number | null, sources: ComboSources): void {
  const { record, known, linked, pictures } = sources;
  // One object for the whole life of the drawer: the senders, saveCombo and isHalfSaved all look
  // at it, so it must not be copied between attempts.
  const edit: ComboEdit = {
    type: 'combos',
    id,
    record: { ...record, items: linked },
    known,
    fees: '',
    lost: {},
    isHalfSaved: false,
    pictureIds: new Set(pictures.map(picture => Number(picture.id))),
  };
  const mayDelete = id !== null && can('items', 'delete');
  // A new combo starts out for sale; a stored one shows what its record says.
  const isForSale = id === null || !!record.is_for_sale;
  formDialog(services, {
    id: 'resource-form',
    title: trAbout(() => tr(resourceName('combos')), id === null ? 'Add {x}' : 'Edit {x}'),
    drawer: true,
    wide: true,
    body: comboFormMarkup(sources),
    aside: html`${raw(mayDelete && html`<button type="button" class="button icon-only danger" data-combo-delete aria-label="${tr('Delete combo')}">${raw(icon(Trash2))}</button>`)}
      <label class="combo-sale"><input type="checkbox" role="switch" name="is_for_sale" form="resource-form"${isForSale && ' checked'}><span></span></label>`,
    submit: tr('Save'),
    busy: tr('Saving…'),
    check: complaintAboutCombo,
    draft: form => globalThis.NalvoItemPictures?.snapshot(form),
    bind(form) {
      form.dataset['resourceType'] = 'combos';
      const dialog = form.closest('.modal')!;
      dialog.querySelector('[type="submit"]')!.id = 'save-resource';
      // The button is drawn only for a stored combo that may be deleted, which is why it can be
      // missing here and why the id is certain inside the listener.
      dialog
        .querySelector('[data-combo-delete]')
        ?.addEventListener('click', () => void deleteCombo(id!, record.name ?? ''));
      bindEditor(form, sources);
    },
    // The senders are made and the chosen fees noted before the returned function sends anything.
    saver(form) {
      const [send, sendFees] = [comboSender(form, edit), comboFeeSaver(edit, sources.linkedFees)];
      edit.fees = String(chosenFeeIds(form));
      return async () => {
        await saveCombo(form, edit, send, sendFees);
        // False if the form was taken out of the document while the save ran.
        return form.isConnected;
      };
    },
    saved(wasOpen) {
      if (!wasOpen) return;
      toast(trAbout(titleCase(resourceName('combos')), '{x} saved.'));
      void route(true);
    },
    // A function, so that it gives the flag as it stands when asked and not as it was when the
    // drawer was drawn.
    isHalfSaved: () => edit.isHalfSaved,
  });
}

function bindEditor(form: HTMLFormElement, { record, pictures }: ComboSources): void {
  bindCatalogRelationshipControls(form, 'combos');
  const combos = globalThis.NalvoComboCatalog;
  // Must come after the form is drawn and before any collect, which relies on the model filed
  // here.
  combos?.bind(form, { tr });
  globalThis.NalvoItemPictures?.mount(form, {
    images: pictures,
    language: language(),
    name: record.name ?? '',
    maxImages: MOST_PICTURES,
    onError: message => toast(tr(message), 'error'),
  });
  combos?.mountReference(form, { tr, api, storeId: Number(state.storeId), canCreateFees: can('fees', 'create') });
}

/**
 * Tries out collect and drops its result: what it throws is in English and is translated here. The
 * pictures are counted first, and without a picture editor there are none to count.
 */
function complaintAboutCombo(form: HTMLFormElement): string | null {
  const files = globalThis.NalvoItemPictures?.snapshot(form).files ?? [];
  if (files.length > MOST_PICTURES) return tr('Choose no more than 9 images.');
  try {
    globalThis.NalvoComboCatalog?.collect(form);
    return null;
  } catch (failure) {
    return tr((failure as Error).message);
  }
}

async function deleteCombo(id: number, name: string): Promise<void> {
  const question = { title: tr('Delete this combo?'), text: trAbout(name, '{x}'), yes: tr('Delete'), danger: true };
  // Anything but a yes ends here, before a request is sent.
  if (!(await ask({ host: dialogRoot(), tr, overForm: true, ...question }))) return;
  // On a slow line, somebody may have gone on to the next one.
  const [isOpen, isHere] = [noteDialog(), noteScreen()];
  try {
    await api(`/api/resources/combos/${id}`, { method: 'DELETE' });
    // Closes only the dialog that was open when the deletion was confirmed, not one opened since.
    if (isOpen()) closeModal(true);
    // Runs wherever the person is by now, as cached lists may still hold the combo, and before
    // route, so that the screen is not drawn from them.
    beginCacheGeneration();
    if (isHere()) await route(true);
  } catch (failure) {
    lookAgainAfter(failure);
    toast(tr((failure as Error).message), 'error');
  }
}
