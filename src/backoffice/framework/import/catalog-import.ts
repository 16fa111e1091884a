/*
 * Opens the Excel import for one menu or for a whole business. It asks the service what the
 * workbook should contain, draws the modal from the answer and hands its form to an ImportDialog,
 * which does the checking and importing. When a workbook turns out to be another menu's, the
 * dialog calls back here, and the same file is carried to that menu's page and a new opening.
 */
import type { Resource } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { ImportJob } from '../../../shared/requests/service/migration/workbooks';
import { closeModal, modal, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { resourceName } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';
import { ImportDialog } from './import-dialog';
import { type ImportTarget, importBody, importButtons, mismatch } from './import-markup';

/** The menus that can be imported, by the name of their records. */
const MENUS: Readonly<Partial<Record<string, string>>> = {
  items: 'Menu items',
  categories: 'Categories',
  variants: 'Variants',
  combos: 'Combos',
  toppings: 'Toppings',
  ingredients: 'Ingredient library',
  units: 'Units',
  fees: 'Fees & tax',
};

/** Imports one menu from a workbook; with no menu, a whole business. */
export async function openCatalogImport(
  importResource: string = state.activeTab['catalog'] || 'items',
  initialFile?: File,
): Promise<void> {
  // An empty text is a choice of its own, the whole business. The default applies only when the
  // argument is left out, so a caller must pass the empty text on purpose.
  const scoped = importResource !== '';
  // Somebody may have gone on to another outlet, whose menu this would change.
  const isCurrent = noteOpening();
  try {
    // Thrown before the request, and shown as a notice like a failure of the service; no dialog
    // opens.
    if (scoped && !MENUS[importResource]) throw new Error('Excel import is not available for this menu.');
    const target = await readTarget(importResource);
    if (isCurrent()) draw(target, initialFile);
  } catch (failure) {
    if (isCurrent()) toast(tr((failure as Error).message), 'error');
  }
}

/**
 * The base address found here is used again by the dialog for the preview, the commit and the
 * deletion, so these stay with the same importer.
 */
async function readTarget(importResource: string): Promise<ImportTarget> {
  const scoped = importResource !== '';
  const base = scoped ? `/api/menu-import/${encodeURIComponent(importResource)}` : '/api/migration';
  const { data } = await api<ReplyTo<'GET /api/migration/spec'>>(`${base}/spec?store_id=${state.storeId ?? ''}`);
  // The sheets would otherwise describe another menu than the title and the later upload.
  if (scoped && data.import_resource !== importResource) throw new Error('Import menu does not match this screen.');
  const { sheets = [] } = data;
  return { base, scoped, sheets, menuLabel: sheets[0]?.name ?? resourceName(importResource) };
}

/**
 * The modal has to come first, because ImportDialog looks up its elements in the page. Until it is
 * made, the variable is undefined, which is why closing asks for it with a question mark.
 */
function draw(target: ImportTarget, file: File | undefined): void {
  const { scoped, menuLabel } = target;
  let dialog: ImportDialog | undefined;
  modal({
    title: scoped ? `${tr('Import from Excel')} · ${tr(menuLabel)}` : tr('Excel Migration Center'),
    subtitle: tr(
      scoped
        ? 'This import changes only the selected menu. Validate and review before importing.'
        : 'Move complete business setup into the selected store with a safe dry run before anything changes.',
    ),
    wide: true,
    // The file stays on the disk: nothing that was typed gets lost.
    trackChanges: false,
    body: importBody(target),
    footer: importButtons(target),
    onClose: () => void dialog?.closed(),
  });
  dialog = new ImportDialog($<HTMLFormElement>('#catalog-import')!, {
    target,
    ...(file && { file }),
    // Without a suggested menu the name is empty and mayImport says no, so the markup gets no menu
    // to offer.
    mismatched(job) {
      const menu = menuOf(job);
      return mismatch(target, job, tr(MENUS[menu] ?? ''), mayImport(menu));
    },
    switchTo: (job, workbook) => void openMatching(menuOf(job), workbook),
  });
}

const menuOf = ({ workbook_mismatch }: ImportJob) => workbook_mismatch?.suggested_resource ?? '';

/**
 * Combos go by the rights for items. An import both adds and changes records, so create and update
 * are needed together.
 */
function mayImport(menu: string): boolean {
  const right = (menu === 'combos' ? 'items' : menu) as Resource;
  return !!MENUS[menu] && can(right) && can(right, 'create') && can(right, 'update');
}

/** Goes to the menu that a workbook is for, and opens its import there. */
async function openMatching(menu: string, file: File): Promise<void> {
  // Remembered before the page changes: if the outlet is another one after the wait, the file is
  // not opened there.
  const { storeId } = state;
  closeModal();
  // Set before routing, so that the catalog page can open on the right tab.
  state.activeTab['catalog'] = menu;
  const address = menu === 'ingredients' ? '#classic/ingredient-library' : '#catalog';
  // Replacing the address does not fire a hashchange event, so the route has to be run by hand.
  history.replaceState(history.state, '', address);
  await route(true);
  if (state.storeId === storeId) await openCatalogImport(menu, file);
}
