import { isRefusal } from '../../../shared/refusal';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import type { FormBodies } from './record-body';
import type { RecordBody, RecordEdit } from './record-edit';
import { readList } from './record-reads';
import type { RecordRow } from './record-row';

/** People have addresses of their own; those of the platform's operator belong to no company. */
export function recordAddress(type: string, id: number | null = null): string {
  const collection = type === 'users' || type === 'provider-users' ? type : `resources/${type}`;
  const company = type === 'provider-users' ? '' : `?company_id=${currentStore()?.company_id ?? ''}`;
  return `/api/${collection}${id === null ? '' : `/${id}`}${company}`;
}

/** What a request needs to know of a record in its dialog. */
export type SentRecord = Pick<RecordEdit, 'type' | 'id' | 'unanswered' | 'knownIds' | 'fields'>;

/** Makes or changes a record. One whose making got no answer is looked for first: it must not be there twice. */
export async function sendRecord(edit: SentRecord, { create, change }: FormBodies): Promise<RecordRow> {
  if (edit.unanswered) {
    edit.id = await idOfUnanswered(edit, edit.unanswered);
    edit.unanswered = null;
  }
  const isNew = edit.id === null;
  try {
    const { data } = await api<{ data: RecordRow }>(recordAddress(edit.type, edit.id), {
      method: isNew ? 'POST' : 'PATCH',
      body: JSON.stringify(isNew ? create : change),
    });
    edit.id = Number(data.id);
    return data;
  } catch (failure) {
    if (isNew && !isRefusal(failure)) edit.unanswered = create;
    throw failure;
  }
}

async function idOfUnanswered({ type, knownIds, fields }: SentRecord, sent: RecordBody): Promise<number | null> {
  const required = fields.filter(([, , , isRequired]) => isRequired).map(([name]) => name);
  const signs = 'name' in sent ? ['name'] : required;
  const text = (value: unknown) => String(value ?? '').trim();
  const rows = await readList(type, true);
  const made = rows.find(
    row => !knownIds.has(Number(row.id)) && signs.every(sign => text(row[sign]) === text(sent[sign])),
  );
  return made ? Number(made.id) : null;
}
