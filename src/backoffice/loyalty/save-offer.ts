import { currentStore } from '../../shell/current-outlet';
import { save } from '../../shell/request/save';
import { framework } from '../../subsystems';

interface OfferRow {
  id: number;
}

/** An offer while its editor is open. */
export interface OfferEdit<Row extends OfferRow> {
  /** Of all offers of its kind. */
  address: string;
  /** None until it is made. */
  id: number | null;
  /** Reads them anew. */
  read: () => Promise<Row[]>;
  /** Those that were there before it. */
  knownIds: ReadonlySet<number>;
  /** Whether this is the one that was to be made so. */
  isMade: (row: Row, fields: Partial<Row>) => boolean;
  /** What was sent when the reply got lost. */
  unanswered?: Partial<Row> | null;
}

/** Makes or changes an offer. One whose making got no answer is looked for: two of them would discount twice. */
export async function saveOffer<Row extends OfferRow>(
  edit: OfferEdit<Row>,
  fields: Partial<Row>,
  done: string,
): Promise<void> {
  const find = async (sent: Partial<Row>) =>
    (await edit.read()).find(row => !edit.knownIds.has(row.id) && edit.isMade(row, sent));
  if (edit.unanswered) {
    edit.id = (await find(edit.unanswered))?.id ?? null;
    edit.unanswered = null;
  }
  const isNew = edit.id === null;
  const arrived = async () => {
    const data = await find(fields).catch(() => undefined);
    return data && { data };
  };
  const url = `${edit.address}${isNew ? '' : `/${edit.id}`}?company_id=${currentStore()?.company_id ?? ''}`;
  try {
    await save(url, { method: isNew ? 'POST' : 'PATCH', fields, done, ...(isNew && { arrived }) });
  } catch (failure) {
    if (isNew && !framework.isRefusal(failure)) edit.unanswered = fields;
    throw failure;
  }
}
