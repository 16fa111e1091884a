import { type ItemLibrary, type LibraryUse, openItemLibrary } from './promotion-item-library';

export interface PromotionReference {
  /** Opens the item library, for the gifts where that is said. */
  open(gift?: boolean): void;
}

const BUTTONS: Record<string, LibraryUse> = {
  '[data-promotion-edit-items]': 'items',
  '[data-promotion-edit-gifts]': 'gifts',
  '[data-promotion-edit-qualifying]': 'qualifying',
};

/** The dialog is named after the plan, and the pencils open the item library. */
export function mountPromotionForm(form: HTMLFormElement, library: ItemLibrary): PromotionReference {
  const nameDialog = () => {
    const heading = form.closest('[role="dialog"]')?.querySelector('h2');
    if (heading) heading.textContent = form.querySelector('[data-promotion-plan-label]')?.textContent ?? '';
  };
  nameDialog();
  form.addEventListener('change', nameDialog);
  for (const [selector, use] of Object.entries(BUTTONS))
    form.querySelector(selector)?.addEventListener('click', () => openItemLibrary(form, library, use));
  return { open: gift => openItemLibrary(form, library, gift ? 'gifts' : 'items') };
}
