import { money } from '../money/money';
import { quantity } from '../quantity';
import type { Services } from '../screen/services';

/** A document as it is sent: its lines name what moves by ids. */
export interface SentDocument {
  status: string;
  document_time: number | null;
  lines: readonly object[];
  ingredient_reason?: string;
  stock_reason?: string;
  supplier_id?: number | string | null;
  notes?: string | null;
}

interface Place {
  path: string;
  listPath: string;
  /** None for a new document. */
  id: number | null;
  /** Those that were there before it. */
  knownIds: ReadonlySet<number>;
}

interface Listed extends SentDocument {
  id: number;
  item_count: number;
}

/** Whether the service has the document as it was sent. A new one is found among those that have come since. */
export async function wasSaved(api: Services['api'], place: Place, sent: SentDocument): Promise<boolean> {
  const { path, listPath, id, knownIds } = place;
  const read = async (id: number) => (await api<{ data: Listed }>(`${path}/${id}`)).data;
  if (id) {
    const now = await read(id);
    // Finished is finished; a draft is saved when all of it is.
    return isSame(now, sent) && (sent.status !== 'draft' || aboutText(now) === aboutText(sent));
  }
  const { data } = await api<{ data: Listed[] }>(listPath);
  const likely = data.filter(
    row => !knownIds.has(row.id) && signs(row) === signs(sent) && row.item_count === sent.lines.length,
  );
  for (const row of likely) if (isSame(await read(row.id), sent)) return true;
  return false;
}

type Read = Pick<SentDocument, 'status' | 'document_time' | 'supplier_id' | 'notes'>;

/** Whether somebody else has changed a draft since it was opened. What has become of it otherwise, the service tells. */
export async function isDraftChanged(api: Services['api'], path: string, opened: Read): Promise<boolean> {
  const { data } = await api<{ data: Read }>(path);
  // Both were read by their own address, with their lines.
  const isAsOpened = aboutText(data) === aboutText(opened) && isSame(data as SentDocument, opened as SentDocument);
  return data.status === opened.status && !isAsOpened;
}

function isSame(stored: SentDocument, sent: SentDocument): boolean {
  return signs(stored) === signs(sent) && linesText(stored) === linesText(sent);
}

function aboutText({ supplier_id, notes }: Pick<SentDocument, 'supplier_id' | 'notes'>): string {
  return [Number(supplier_id ?? 0), (notes ?? '').trim()].join(' ');
}

function signs({ status, document_time, ingredient_reason, stock_reason }: SentDocument): string {
  return [status, Number(document_time), ingredient_reason ?? stock_reason].join(' ');
}

const IDS = ['ingredient_id', 'item_id', 'option_id', 'variant_id'] as const;
type Line = Partial<Record<(typeof IDS)[number] | 'quantity' | 'counted_quantity' | 'unit_cost', unknown>>;

/**
 * In the words of the service, which rounds amounts, and writes down what a count has changed. It may list the lines in an order
 * of its own, and store what goes out below 0: only a correction means its sign.
 */
function linesText({ lines, stock_reason }: SentDocument): string {
  const amountOf = (line: Line) => quantity(Number(line.counted_quantity ?? line.quantity ?? 0));
  const textOf = (line: Line) =>
    [
      ...IDS.map(name => Number(line[name] ?? 0)),
      stock_reason === 'adjustment' ? amountOf(line) : Math.abs(amountOf(line)),
      money(Number(line.unit_cost ?? 0)),
    ].join(' ');
  return lines.map(textOf).sort().join();
}
