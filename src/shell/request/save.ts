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
