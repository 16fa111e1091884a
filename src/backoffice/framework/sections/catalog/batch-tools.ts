/*
 * Lets one action run on all ticked items of the catalogue. The ticks live in
 * `state.catalogSelectedItemIds`, which is shared with the page. The markup has to be in the page
 * before the controls are bound, and binding returns a function to call whenever the ticks change.
 * Choosing an action copies the ticks, then opens a dialog for a category or a variant, or asks
 * for confirmation before deleting items or clearing variants.
 */
import { ChevronDown } from 'lucide';
import type { CategoryTreeRow } from '../../../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../../../shared/page/html';
import { icon } from '../../../../shared/page/icon';
import { leavesPageOld } from '../../../../shared/requests/refusal';
import { toast } from '../../../../shell/dialogs/notices';
import { $ } from '../../../../shell/dom';
import { resource } from '../../../../shell/request/request-cache';
import { lookAgain } from '../../../../shell/request/save';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';
import { products } from '../../../../subsystems';
import { applyCatalogBatch, type BatchAction, catalogBatchActions } from './catalog-batch';
import { openCatalogBatchCategory, openCatalogBatchVariant } from './catalog-batch-dialogs';

/** A question with more lines than this hides its buttons. */
const NAMED = 15;

/** What acts on the ticked items. */
export function catalogBatchToolbar(): Markup {
  const actions = catalogBatchActions().map(
    ([action, label]) =>
      html`<button type="button" role="menuitem" data-batch="${action}"${raw(action === 'delete' && html` class="danger"`)}>${tr(label)}</button>`,
  );
  // Starts disabled and without a count; both are set by the function that
  // `bindCatalogBatchControls` returns.
  return html`<div class="batch-tools">
    <div class="menu-host">
      <button type="button" class="button" data-batch-menu aria-haspopup="menu" aria-expanded="false" disabled>${tr('Batch')}${raw(icon(ChevronDown))}</button>
      <div class="menu" role="menu" hidden>${raw(actions)}</div>
    </div>
    <a class="button" href="#classic/tracking-stock">${tr('View stock')}</a>
    <strong data-selected role="status"></strong>
  </div>`;
}

/** Makes the tools work. The returned function makes them follow the selection. */
export function bindCatalogBatchControls(host: HTMLElement, categories: readonly CategoryTreeRow[]): () => void {
  // Throws later on if the toolbar is not yet inside `host`.
  const opener = $<HTMLButtonElement>('[data-batch-menu]', host)!;
  const menu = $('.menu', host)!;
  const show = (isOpen: boolean) => {
    menu.hidden = !isOpen;
    opener.setAttribute('aria-expanded', String(isOpen));
  };
  // The closing listener serves for one press and is used up by the next one that reaches the
  // document, whether on an entry, on the opener or elsewhere. Added at once, it would catch the
  // opening press itself and close the menu again.
  opener.addEventListener('click', () => {
    const opens = !!menu.hidden;
    show(opens);
    // This press still has to reach the page.
    if (opens) setTimeout(() => document.addEventListener('click', () => show(false), { once: true }));
  });
  // Escape is held back only while the menu is open, so one press closes just the menu and not
  // something around it too. With the menu closed it passes on untouched.
  opener.parentElement!.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || menu.hidden) return;
    event.stopPropagation();
    show(false);
    opener.focus();
  });
  menu.addEventListener('click', ({ target }) => {
    const action = (target as Element).closest<HTMLElement>('[data-batch]')?.dataset['batch'] as BatchAction;
    // A copy, so that ticks changed while names load or a dialog is open do not alter what the
    // action applies to.
    const chosen = [...state.catalogSelectedItemIds];
    if (action && chosen.length) void begin(action, chosen, categories);
  });
  // Needs a call after each change of the ticks. When the last one goes, the opener is disabled
  // and an open menu is closed with it.
  return () => {
    const { size } = state.catalogSelectedItemIds;
    $('[data-selected]', host)!.textContent = tr(`${size} selected`);
    host.classList.toggle('has-selection', size > 0);
    opener.disabled = !size;
    if (!size) show(false);
  };
}

/** Ticked items may be on other pages, or hidden by a search. */
async function namesOf(chosen: readonly number[]): Promise<string> {
  // The names are only a help in the question, so a failed read yields none instead of stopping
  // the action.
  const items = await resource('items').catch(() => []);
  const names = items.filter(({ id }) => chosen.includes(Number(id))).map(({ name }) => name);
  // Seventeen names become fifteen and a line with "…"; exactly fifteen are shown whole.
  return [...names.slice(0, NAMED), ...(names.length > NAMED ? ['…'] : [])].join('\n');
}

async function begin(action: BatchAction, chosen: number[], categories: readonly CategoryTreeRow[]): Promise<void> {
  if (action === 'category') return openCatalogBatchCategory(chosen, categories);
  if (action === 'add_variant') return openCatalogBatchVariant(chosen);
  const question =
    action === 'delete'
      ? 'Delete {count} selected item(s)? Existing order history will be preserved and this action will be audited.'
      : 'Clear all variants from {count} selected item(s)? Existing order history will be preserved.';
  // Counts the ticks and not the names, so the number stays right when names are cut short or
  // could not be read.
  const text = tr(question).replace('{count}', String(chosen.length));
  // Both are fetched at the same time. For anything but a deletion the note is false, and the
  // filter below drops it, as it drops an empty list of names, so no blank paragraphs appear.
  const [names, note] = await Promise.all([namesOf(chosen), action === 'delete' && products.combosAtRisk(chosen)]);
  if (!confirm([text, names, note].filter(Boolean).join('\n\n'))) return;
  try {
    await applyCatalogBatch(chosen, action);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
    // Some refusals mean that the page shows outdated records; then it is read again after the
    // message.
    if (leavesPageOld(failure)) lookAgain();
  }
}
