/*
 * Builds the workspace that the ingredient pages share and returns the two ways into it: drawing a
 * view and opening one ingredient. Drawing first reads the three basic lists into the workspace,
 * then hands over to the view. After a change has been saved, written shows the message and draws
 * the current view again with fresh data.
 */
import { type Lent, standIns } from '../../../shared/screen/stand-ins';
import type { SpareStockService, StockPage } from '../../framework/stock-workspaces';
import { drawDocuments } from './ingredient-documents';
import { openIngredient } from './ingredient-editor';
import { drawLibrary } from './ingredient-library';
import { drawRatios } from './ingredient-ratios';
import type { Workspace } from './workspace';

interface IngredientPages {
  render: (view: string, force?: boolean) => Promise<void>;
  openIngredient: (id?: number | null) => Promise<void>;
}

/** The pages of ingredients: what there is, what dishes use, and what came and went. */
export function create(lent: Lent<StockPage, SpareStockService | 'refresh'>): IngredientPages {
  let current = 'ingredient-library';
  const page: StockPage = { ...standIns(lent), refresh: () => render(current, true), ...lent };
  /** Where it was drawn. */
  let address = '';
  const workspace: Workspace = {
    page,
    get host() {
      return document.getElementById('main-content')!;
    },
    ingredients: [],
    categories: [],
    units: [],
    async read(force) {
      const [ingredients, categories, units] = await Promise.all([
        page.resource('ingredients', force, 'picker=1'),
        page.resource('ingredient-categories', force),
        page.resource('units', force),
      ]);
      // The lists are replaced together once all three have arrived, so a failed request leaves
      // the old ones whole. The workspace object itself stays the same, and dialogs that hold it
      // see the new lists.
      Object.assign(workspace, { ingredients, categories, units });
    },
    async written(message) {
      page.beginCacheGeneration();
      if (message) page.toast(message);
      // On a slow line, somebody may have gone on.
      if (location.hash === address) await page.refresh();
    },
  };

  // The view and the address are noted before the first wait, so a save that ends during loading
  // compares with the newest page. The check after reading keeps a slow load from drawing over
  // another page.
  async function render(view: string, force = false): Promise<void> {
    current = view;
    address = location.hash;
    const isHere = page.notePage();
    await workspace.read(force);
    if (!isHere()) return;
    if (view === 'ingredient-library') drawLibrary(workspace);
    else if (view === 'ingredient-ratio') await drawRatios(workspace, force);
    else await drawDocuments(workspace, MODES[view] ?? 'adjustment');
  }

  return { render, openIngredient: id => openIngredient(workspace, id) };
}

/**
 * Views that are not listed here, apart from the library and the ratios, are drawn as
 * 'adjustment'.
 */
const MODES: Record<string, 'in' | 'out'> = { 'ingredient-in': 'in', 'ingredient-out': 'out' };
