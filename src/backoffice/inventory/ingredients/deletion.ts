import { Trash2 } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { whileLocked } from '../../../shared/screen/form-dialog';
import { confirmed } from '../../../shared/stock/document-form';
import type { Workspace } from './workspace';

export interface Deletion {
  button: (label: string) => Markup;
  bind: (form: HTMLFormElement) => void;
}

/**
 * A way to delete what a form shows: it asks, and sends once. An address or a request of one's own says how; `hit` is what the
 * question is about.
 */
export function deletion(
  workspace: Workspace,
  how: string | (() => Promise<unknown>),
  question: string,
  hit = '',
): Deletion {
  const { page } = workspace;
  const remove = typeof how === 'string' ? () => page.api(how, { method: 'DELETE' }) : how;
  return {
    button: trashButton,
    bind(form) {
      const dialog = form.closest('.modal')!;
      dialog.querySelector('[data-trash]')!.addEventListener('click', async () => {
        if (!(await confirmed(page, page.tr(question), hit)) || !form.isConnected) return;
        if (!(await whileLocked(dialog, page.tr, remove))) return;
        if (dialog.isConnected) page.closeModal();
        await workspace.written();
      });
    },
  };
}

/** Closes a form that was never saved, once that is agreed to. */
export function discarding({ page }: Workspace): Deletion {
  return {
    button: trashButton,
    bind(form) {
      form
        .closest('.modal')!
        .querySelector('[data-trash]')!
        .addEventListener('click', async () => {
          if ((await confirmed(page, page.tr('Discard this unsaved form?'))) && form.isConnected) page.closeModal();
        });
    },
  };
}

function trashButton(label: string): Markup {
  return html`<button type="button" class="button icon-only danger foot-start" data-trash aria-label="${label}" title="${label}">${raw(icon(Trash2))}</button>`;
}
