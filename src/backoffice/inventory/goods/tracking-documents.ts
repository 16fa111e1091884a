import { type Lent, standIns } from '../../../shared/screen/stand-ins';
import type { DocumentsPage, SpareStockService } from '../../framework/stock-workspaces';
import type { MovementType } from './goods-records';
import { openHistory } from './imported-history';
import { openGoodsDocument, readOpened } from './tracking-document-editor';
import { drawGoodsDocuments, readGoodsDocuments } from './tracking-document-list';

/** An item, or one of its sizes or variants, with which a new document begins. */
export type PresetItem = number | { item_id: number; option_id?: number | null; variant_id?: number | null };

interface GoodsPages {
  render: (type: MovementType, force?: boolean) => Promise<void>;
  open: (
    type: MovementType | null,
    id?: number | null,
    preset?: PresetItem | null,
    forceReadonly?: boolean,
  ) => Promise<void>;
}

/** The documents of goods that are sold as they are: what came in, went out, and was lost or found. */
export function create(lent: Lent<DocumentsPage, SpareStockService>): GoodsPages {
  const page: DocumentsPage = { ...standIns(lent), ...lent };
  let current: MovementType = 'in';

  async function render(type: MovementType): Promise<void> {
    current = type;
    const isHere = page.notePage();
    const documents = await readGoodsDocuments(page, type);
    if (isHere()) drawGoodsDocuments(page, type, documents, id => open(type, id));
  }

  const open: GoodsPages['open'] = async (type, id, preset, forceReadonly = false) => {
    current = type ?? current;
    const isStillHere = page.noteOpening();
    const written = writtenAt(location.hash);
    const opened = await readOpened(page, current, id ?? null);
    if (!isStillHere()) return;
    if (opened.stored?.imported_history) openHistory(page, opened.stored);
    else openGoodsDocument(page, opened, { preset: preset ?? null, forceReadonly, written });
  };

  const writtenAt = (address: string) => async (message?: string) => {
    page.beginCacheGeneration();
    if (message) page.toast(message);
    // On a slow line, somebody may have gone on.
    if (location.hash === address) await page.refresh();
  };

  return { render, open };
}
