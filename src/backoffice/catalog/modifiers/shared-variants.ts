/*
 * Opens the dialog in which a variant is named, grouped, saved or deleted. `open` first reads the
 * record and the groups, then builds the form; saving goes to a sender for new variants or to a
 * guarded change of the existing one. The delete button hands the record already read to `remove`,
 * which can also be called without a dialog and then reads the record itself. After a save or a
 * deletion comes a toast, then `onSaved`.
 */
import { Trash2 } from 'lucide';
import { definitionSender, readDefinitions } from '../../../shared/catalog/variant-definitions';
import { html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { NamedVariant, VariantNames } from '../../../shared/requests/service/catalog';
import { fieldIn, selectField, textField } from '../../../shared/screen/fields';
import { formDialog, showFailure } from '../../../shared/screen/form-dialog';
import { lockControls } from '../../../shared/screen/layer';
import type { Services } from '../../../shared/screen/services';
import { onceOnly } from '../../../shared/stock/once-only';
import { deleteVariant, readGroupNames, readVariant, sendVariant } from './shared-variant-requests';
import { variantWords } from './shared-variant-texts';

interface Removal extends Pick<Services, 'api' | 'tr' | 'toast'> {
  /** Of a row in the variants' list. */
  id: number;
  /**
   * Spares `remove` a read, and makes it send the versions that the dialog was opened with.
   */
  record?: NamedVariant;
  onSaved?: () => unknown;
}

interface Opening extends Omit<Removal, 'id' | 'record'>, Pick<Services, 'modal' | 'closeModal' | 'can'> {
  /** None for a new variant. */
  id?: number | null;
  storeId: number;
  /** The group of a new variant. */
  groupName?: string;
  /** Whether it is still wanted, once all is read. */
  isCurrent?: () => boolean;
}

/** The names and the group of a variant, which all items that have it share. Prices belong to each item. */
export async function open(page: Opening): Promise<void> {
  const { api, tr, toast, modal, can, storeId, groupName = '', onSaved } = page;
  const id = page.id ?? null;
  const words = variantWords();
  // Read side by side, as none needs another's answer. For a new variant the record is just its
  // group, and the existing definitions are read for the sender.
  const [record, groups, known] = await Promise.all([
    id === null ? { group_name: groupName } : readVariant(api, id),
    readGroupNames(api, storeId),
    id === null ? readDefinitions(api, storeId) : [],
  ]);
  // The user may have moved on during the reads. Without `isCurrent` the dialog opens.
  if (page.isCurrent?.() === false) return;
  const make = definitionSender(api, storeId, known);
  const sendOnce = onceOnly(tr);
  /** Without an answer it may be stored: the service then refuses the version that was read before. */
  const change = (id: number, fields: VariantNames) =>
    sendOnce({
      text: JSON.stringify(fields),
      send: () => sendVariant(api, { id, storeId, record, fields }),
      async wasDone() {
        const now = await readVariant(api, id);
        // A name missing from the record equals an emptied field. One differing field, say "Less"
        // stored against "Half" typed, means the change has not arrived.
        return Object.entries(fields).every(([name, text]) => (now[name as keyof VariantNames] ?? '') === text);
      },
    });
  const closeModal = () => page.closeModal(true);
  // Also what makes `id!` below hold: without an id there is no button to press.
  const mayDelete = id !== null && can('variants', 'delete');
  const form = formDialog(
    { modal, closeModal, tr },
    {
      title: words.title,
      body: html`${raw(formFields(record, groups, words))}`,
      submit: words.save,
      ...(mayDelete && {
        aside: html`<button type="button" class="button danger variant-delete" data-delete aria-label="${words.remove}" title="${words.remove}">${raw(icon(Trash2))}</button>`,
      }),
      save: (open): Promise<unknown> => (id === null ? make(fieldsOf(open)) : change(id, fieldsOf(open))),
      saved() {
        toast(words.saved);
        void onSaved?.();
      },
    },
  );
  const dialog = form.closest('.modal')!;
  dialog.querySelector('[data-delete]')?.addEventListener('click', async () => {
    showFailure(dialog);
    const unlock = lockControls(dialog);
    // The dialog may have been closed while the deletion was under way; the list is still told of
    // it.
    const closed = () => {
      if (form.isConnected) closeModal();
      return onSaved?.();
    };
    try {
      await remove({ api, tr, toast, id: id!, record, onSaved: closed });
    } catch (failure) {
      showFailure(dialog, tr((failure as Error).message));
    } finally {
      // Runs after a no and after a failure too, or the dialog would stay locked.
      unlock();
    }
  });
}

/**
 * The variant's own group is put after the groups of the store, and the set drops it if it is
 * there already: Sugar and Ice with "Gone" give three choices, with "Ice" two. Without it, saving
 * another field would lose a deleted group.
 */
function formFields(record: NamedVariant, groups: string[], words: ReturnType<typeof variantWords>) {
  const { name, bilingual_name, group_name } = record;
  const more = html`maxlength="120" autocomplete="off"`;
  // The variant's own group may have been deleted.
  const names = [...new Set([...groups, group_name ?? ''])].filter(Boolean);
  return html`${raw([
    textField({ name: 'name', label: words.name, placeholder: words.name, value: name, required: true, more }),
    textField({
      name: 'bilingual_name',
      label: words.bilingual,
      placeholder: words.bilingual,
      value: bilingual_name,
      more,
    }),
    selectField({ name: 'group_name', label: words.category, value: group_name }, [
      { value: '', label: words.category },
      ...names.map(group => ({ value: group, label: group, isName: true })),
    ]),
  ])}`;
}

/**
 * Typed names are trimmed; the group is one of the offered values and must stay exactly as it is.
 */
function fieldsOf(form: HTMLFormElement): VariantNames {
  return {
    name: fieldIn(form, 'name').value.trim(),
    bilingual_name: fieldIn(form, 'bilingual_name').value.trim(),
    group_name: fieldIn(form, 'group_name').value,
  };
}

/** Asks, and deletes a variant from all items that have it. False when the answer was no. */
export async function remove({ id, record, api, toast, onSaved }: Removal): Promise<boolean> {
  const words = variantWords();
  const stored = record ?? (await readVariant(api, id));
  // The name goes above the question, and is left out with its blank line when there is none.
  if (!confirm([stored.name, words.question].filter(Boolean).join('\n\n'))) return false;
  // A failure leaves through here to the caller, before any notice of success.
  await deleteVariant(api, id, stored);
  toast(words.deleted);
  await onSaved?.();
  return true;
}
