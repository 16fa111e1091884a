import { type FormRecord, recordSaver } from '../../shared/screen/record-saver';
import { toast } from '../dialogs/notices';
import { beginCacheGeneration } from './request-cache';
import { type ChangeRequest, sendChange } from './send-change';

export interface Change<Saved = unknown> extends ChangeRequest<{ data: Saved } | null> {
  method: 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Sent as JSON; files go as `body`. */
  fields?: object;
  /** What the person is told once it is saved. */
  done: string;
}

/**
 * Saves a change and answers the record that came of it. From then on everything is read anew, and the person is told. A
 * failure is thrown, for the dialog in which the change was made:
 *
 *     formDialog(page, { …, save: () => save<Item>(url, { method: 'PATCH', fields, done: tr('Item saved.') }) });
 */
export async function save<Saved = unknown>(url: string, { fields, done, ...options }: Change<Saved>): Promise<Saved> {
  const reply = await sendChange<{ data: Saved } | null>(url, {
    ...(fields && { body: JSON.stringify(fields) }),
    ...options,
  });
  beginCacheGeneration();
  toast(done);
  // A deletion answers nothing.
  return reply?.data as Saved;
}

/**
 * Saves the record of a form as `recordSaver` does, once and beside what others change, and tells the person:
 *
 *     formDialog(page, { …, saver: form => formSaver(form, { stored, known, read, url, list, done: tr('Role saved.') }) });
 */
export function formSaver<Row extends { id: number | string | null }, Fields extends object>(
  form: HTMLFormElement,
  { done, ...record }: Omit<FormRecord<Row, Fields>, 'send'> & { done: string },
): () => Promise<Row> {
  const send: FormRecord<Row, Fields>['send'] = async (url, method, fields, look) => {
    const arrived = async () => {
      const data = await look?.();
      return data && { data };
    };
    const options = { method, body: JSON.stringify(fields), ...(look && { arrived }) };
    return (await sendChange<{ data: Row } | null>(url, options))?.data as Row;
  };
  const saveRecord = recordSaver<Row, Fields>(form, { ...record, send });
  return async () => {
    const row = await saveRecord();
    beginCacheGeneration();
    toast(done);
    return row;
  };
}
