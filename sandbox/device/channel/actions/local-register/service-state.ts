/*
 * Keeps the ticket being placed and takes the service's news into the register's tables. Draft,
 * mappings and news go through one transaction per call, so state and tables change together. The
 * remote revision and the session are stored apart from them.
 */
import type { LocalPosActions, PlacementDraft } from '../../../../../src/bridge/bridge-records';
import type { LocalChange, LocalRevision } from '../../../../../src/shared/records';
import { deviceRecord } from '../../../device-record';
import { readDocument, writeDocument } from '../outlet-documents';
import { editWork, readWork } from '../register-work';
import { findOrder, ORDERS, takeNews } from './database';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

const revision = deviceRecord<LocalRevision | null>('remote-revision', null);

/** The ticket that is being placed, and what the service has said since the copy was made. */
export const serviceState = {
  draft: () => readWork(async ({ state }) => ({ draft: state.draft })),
  'save-draft': ({ draft }: { draft: PlacementDraft }) =>
    editWork(async ({ state }) => {
      // Judged by the stored draft: once a client id is kept as placed, a late save with that id
      // is dropped and answered with true. The save that first brings 'placed' still gets false,
      // and another client id replaces the draft.
      const placed = state.draft?.clientId === draft.clientId && state.draft.state === 'placed';
      if (!placed) state.draft = draft;
      return { placed };
    }),
  mappings: () => readWork(async ({ state }) => ({ mappings: state.mappings })),
  async 'remote-revision'({ value }: Asked<'remote-revision'>) {
    if (value) await revision.change(() => value);
    // A call without a value only reads; before the first one is stored, both numbers are -1.
    return { revision: (await revision.read()) ?? { catalog: -1, orders: -1 } };
  },
  'remote-changes': ({ changes, watermark }: Asked<'remote-changes'>) =>
    editWork(async work => {
      const taken: LocalChange[] = [];
      // One after the other in a single transaction: if one fails, the earlier ones are undone
      // too.
      for (const change of changes) taken.push(...(await takeNews(work, change, watermark)));
      return { changes: taken };
    }),
  'remote-order': ({ order, watermark }: Asked<'remote-order'>) =>
    editWork(async work => {
      const change = { section: ORDERS, key: String(order.id), value: order };
      const applied = (await takeNews(work, change, watermark)).length > 0;
      // Read after the news was handled, so the caller gets the order as the register now holds
      // it, applied or not.
      return { applied, order: (await findOrder(work, change.key))?.order };
    }),
  async 'rebind-session'({ boot }: Asked<'rebind-session'>) {
    const session = await readDocument('pos-session');
    // Only `boot` is replaced; without a saved session nothing is written.
    if (session) await writeDocument('pos-session', { ...session, boot });
    return {};
  },
  'mark-attempt': () => ({}),
};
