import type { LocalPosActions, PlacementDraft } from '../../../../../src/bridge/bridge-records';
import type { LocalRevision } from '../../../../../src/shared/records';
import { deviceRecord } from '../../../device-record';
import { readDocument, writeDocument } from '../outlet-documents';
import { registerWork } from '../work-queue';
import { applyChange, changedSince } from './database';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

const revision = deviceRecord<LocalRevision | null>('remote-revision', null);

/** The ticket that is being placed, and what the service has said since the copy was made. */
export const serviceState = {
  draft: async () => ({ draft: (await registerWork.read()).draft }),
  'save-draft': ({ draft }: { draft: PlacementDraft }) =>
    registerWork.edit(work => {
      const placed = work.draft?.clientId === draft.clientId && work.draft.state === 'placed';
      if (!placed) work.draft = draft;
      return { placed };
    }),
  mappings: async () => ({ mappings: (await registerWork.read()).mappings }),
  async 'remote-revision'({ value }: Asked<'remote-revision'>) {
    if (value) await revision.change(() => value);
    return { revision: (await revision.read()) ?? { catalog: -1, orders: -1 } };
  },
  'remote-changes': ({ changes, watermark }: Asked<'remote-changes'>) =>
    registerWork.edit(work => {
      const newer = changes.filter(change => !changedSince(work, change, watermark));
      for (const change of newer) applyChange(work, change, { madeHere: false });
      return { changes: newer };
    }),
  'remote-order': ({ order, watermark }: Asked<'remote-order'>) =>
    registerWork.edit(work => {
      const change = { section: 'data.orders', key: String(order.id), value: order };
      const applied = !changedSince(work, change, watermark);
      if (applied) applyChange(work, change, { madeHere: false });
      return { applied, order: work.databaseOrders[change.key]?.order };
    }),
  async 'rebind-session'({ boot }: Asked<'rebind-session'>) {
    const session = await readDocument('pos-session');
    if (session) await writeDocument('pos-session', { ...session, boot });
    return {};
  },
  'mark-attempt': () => ({}),
};
