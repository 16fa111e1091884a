/*
 * Reads the variant definitions of a store and builds a sender that creates new ones. Both use
 * positive ids, though the service lists definitions among other rows under negative ones.
 */
import type { ReplyTo, SentTo } from '../requests/service';
import type { VariantNames } from '../requests/service/catalog';
import { recordSender, sendBy } from '../screen/record-saver';
import type { Services } from '../screen/services';

interface Definition {
  id: number;
  name?: string;
  group_name?: string | null;
}

/** Those that several items can have. */
export async function readDefinitions(api: Services['api'], storeId: number): Promise<Definition[]> {
  const { data } = await api<ReplyTo<'GET /api/resources/variants'>>(
    `/api/resources/variants?store_id=${storeId}&shared=1`,
  );
  // The sign tells definitions from other rows: -7 is kept and becomes 7, while 7 is dropped.
  return data.filter(({ id }) => id < 0).map(row => ({ ...row, id: -row.id }));
}

/** Makes one, however often it is asked to. */
export function definitionSender(
  api: Services['api'],
  storeId: number,
  known: readonly Definition[],
): (fields: VariantNames) => Promise<Definition> {
  return recordSender<Definition, VariantNames>({
    known,
    versioned: true,
    url: '/api/variants/definitions',
    send: (url, method, fields) =>
      sendBy(api)(url, method, { ...fields, store_id: storeId } satisfies SentTo<'POST /api/variants/definitions'>),
    list: () => readDefinitions(api, storeId),
    // A row whose group is null or missing counts as '', so it matches a sent group_name of ''.
    isSame: (row, sent) => row.name === sent.name && (row.group_name ?? '') === sent.group_name,
  });
}
