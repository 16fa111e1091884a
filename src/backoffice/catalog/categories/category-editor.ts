/*
 * Fits the dialog of an existing category to what the user may do: it disables the controls
 * without the right to update, and adds a delete button with the right to delete. That button
 * opens a question in a layer of its own, and only a confirmation there calls onDelete. When the
 * question closes, the delete button works again and gets the focus.
 */
import { Trash2 } from 'lucide';
import { html, nodesOf, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Category } from '../../../shared/records';
import { openLayer } from '../../../shared/screen/layer';
import type { Translate } from '../../../shared/screen/services';

interface CategoryEditor {
  record: Partial<Pick<Category, 'id' | 'name'>>;
  tr: Translate;
  canUpdate: boolean;
  canDelete: boolean;
  onDelete: (id: number) => Promise<unknown>;
}

/** Lets those who may only look at a category do so, and those who may delete it, too. */
export function mountEditor(form: HTMLFormElement, editor: CategoryEditor): void {
  // A category not yet saved has no id, so there is nothing to delete and its form stays as it is.
  if (!editor.record.id) return;
  const dialog = form.closest('.modal')!;
  if (!editor.canUpdate) {
    for (const control of form.querySelectorAll<HTMLInputElement>('input, textarea, select, button'))
      control.disabled = true;
    // Looked up from the dialog, as the save button may stand outside the form.
    const save = dialog.querySelector<HTMLElement>('[type="submit"], #save-resource');
    if (save) save.hidden = true;
  }
  // Comes after the loop above, which would disable this button too if the foot lies inside the
  // form.
  if (editor.canDelete) dialog.querySelector('.modal-foot')?.prepend(deleteButton(editor));
}

function deleteButton(editor: CategoryEditor): DocumentFragment {
  const label = editor.tr('Delete category');
  const content = nodesOf(
    html`<button type="button" class="button danger category-delete">${raw(icon(Trash2))}${label}</button>`,
  );
  const button = content.querySelector('button')!;
  button.addEventListener('click', () => askToDelete(button, editor));
  return content;
}

const UNPRINTED =
  'Give its products another category: kitchen printers that go by categories do not print them without one.';

function askToDelete(button: HTMLButtonElement, { record, tr, onDelete }: CategoryEditor): void {
  const title = `${tr('Delete category')}?`;
  const layer = openLayer({
    host: button.closest('.modal-backdrop')!.parentElement!,
    className: 'question',
    content: html`<section class="modal" role="alertdialog" aria-modal="true" tabindex="-1" aria-label="${title}">
      <h2>${title}</h2>
      <p><strong data-no-translate>${record.name}</strong></p>
      <p>${tr('Products and sales history are not deleted. The category remains in the audit trail.')}</p>
      <p>${tr(UNPRINTED)}</p>
      <p class="form-failure" role="alert" hidden></p>
      <footer><button type="button" class="button" data-cancel autofocus>${tr('Cancel')}</button><button type="button" class="button danger" data-delete>${tr('Delete')}</button></footer>
    </section>`,
    onClose() {
      // Enabled first, as a disabled button can't take the focus.
      button.disabled = false;
      button.focus({ preventScroll: true });
    },
  });
  // Keeps a second question from being opened while this one is there.
  button.disabled = true;

  const failure = layer.root.querySelector<HTMLElement>('.form-failure')!;
  // A failed delete leaves the question open with its message, which the next try hides again.
  const deleteIt = async () => {
    failure.hidden = true;
    const unlock = layer.lock();
    try {
      await onDelete(record.id!);
      unlock();
      layer.close();
    } catch (error) {
      unlock();
      failure.textContent = tr((error as Error).message || 'Unable to delete category.');
      failure.hidden = false;
      layer.root.querySelector<HTMLElement>('[data-cancel]')!.focus();
    }
  };
  // A click on the root itself is one beside the question, and counts as Cancel.
  layer.root.addEventListener('click', event => {
    const target = event.target as Element;
    if (target === layer.root || target.closest('[data-cancel]')) layer.close();
    else if (target.closest('[data-delete]')) void deleteIt();
  });
}
