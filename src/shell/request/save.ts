import { isOutdated, isRefusal } from '../../shared/requests/refusal';
import { type FormRecord, recordSender, type SentRecord, type StoredRow } from '../../shared/screen/record-saver';
import { untouchedFields } from '../../shared/screen/untouched-fields';
import { afterDialogs } from '../dialogs/dialogs';
import { toast } from '../dialogs/notices';
import { noteRoute } from '../late-replies';
import { route } from '../navigation/router';
import { state } from '../state';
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
  }).catch(failure => {
    if (options.method === 'DELETE') lookAgainAfter(failure);
    throw failure;
  });
  beginCacheGeneration();
  toast(done);
  // A deletion answers nothing.
  return reply?.data as Saved;
}

type ToldRecord<Row extends StoredRow, Fields extends object> = Omit<SentRecord<Row, Fields>, 'send'> & {
  done: string;
  /** Makes of what the form says what the service stores, once others' changes are in it. */
  asStored?: (fields: Fields) => Fields;
};

/**
 * Saves the record of a form as `recordSaver` does, once and beside what others change, and tells the person:
 *
 *     formDialog(page, { …, saver: form => formSaver(form, { stored, known, read, url, list, done: tr('Role saved.') }) });
 */
export function formSaver<Row extends StoredRow, Fields extends object>(
  form: HTMLFormElement,
  { read, ...record }: ToldRecord<Row, Fields> & Pick<FormRecord<Row, Fields>, 'read'>,
): () => Promise<Row> {
  const send = toldSender<Row, Fields>(record, record.stored && untouchedFields(form, read));
  return () => send(read(form));
}

/** The same for a form that reads itself; `untouched` is what it said at first. */
export function toldSender<Row extends StoredRow, Fields extends object>(
  { done, asStored = fields => fields, ...record }: ToldRecord<Row, Fields>,
  untouched?: () => Fields,
): (fields: Fields) => Promise<Row> {
  const send = recordSender<Row, Fields>(
    {
      ...record,
      async send(url, method, fields, look) {
        const arrived = async () => {
          const data = await look?.();
          return data && { data };
        };
        // What may have been made must not wait on a tablet as well.
        const made = look && { arrived, noLiveWriteQueue: true };
        const options = { method, body: JSON.stringify(asStored(fields)), ...made };
        return (await sendChange<{ data: Row } | null>(url, options))?.data as Row;
      },
    },
    untouched,
  );
  return async fields => {
    const row = await send(fields).catch(failure => {
      if (!isRefusal(failure)) lookAgain();
      throw failure;
    });
    beginCacheGeneration();
    toast(done);
    return row;
  };
}

/** The register hears of changes by itself. */
export function showAnew(): void {
  if (state.route !== 'pos') void route(true);
}

/** For a change that failed outside a form: what somebody else has changed or deleted shows as it is now. */
export function lookAgainAfter(failure: unknown): void {
  // Without an answer, the page couldn't be read either, and would give way to an error.
  if (isOutdated(failure)) lookAgain();
}

/** For what may be there all the same: whoever closes the form to look finds the page as it is by then. */
export function lookAgain(): void {
  const notReadSince = noteRoute();
  afterDialogs(() => {
    if (notReadSince()) showAnew();
  });
}
