import type { ReplyTo } from '../../../shared/requests/service';
import type { Services } from '../../../shared/screen/services';

type Api = Services['api'];

/** What can be changed of a variant for all items that have it. */
export interface VariantFields {
  name: string;
  bilingual_name: string;
  group_name: string;
}

/** A shared definition, or a variant of one item. */
export interface VariantRecord extends Partial<VariantFields> {
  /** The definition that a save or a deletion goes to. */
  shared_variant_id?: number | null;
  update_time?: number;
  /** As the service gave them; it refuses a change that rests on older ones. */
  expected_versions?: unknown;
  items?: { item_id: number }[];
}

const definitionPath = (id: number) => `/api/variants/definitions/${id}`;
const assignmentPath = (id: number) => `/api/variants/${id}/assignments`;

/** The record behind a row of the variants' list, where a negative id stands for a definition. */
export async function readVariant(api: Api, id: number): Promise<VariantRecord> {
  const read = async (path: string) => (await api<{ data: VariantRecord }>(path)).data;
  if (id < 0) return read(definitionPath(-id));
  const record = await read(assignmentPath(id));
  return record.shared_variant_id ? read(definitionPath(record.shared_variant_id)) : record;
}

export async function readGroupNames(api: Api, storeId: number): Promise<string[]> {
  const { data } = await api<ReplyTo<'GET /api/variant-groups'>>(`/api/variant-groups?store_id=${storeId}`);
  return data.map(({ name }) => name);
}

interface Saved {
  id: number;
  storeId: number;
  record: VariantRecord;
  fields: VariantFields;
}

export function sendVariant(api: Api, { id, storeId, record, fields }: Saved): Promise<unknown> {
  const { shared_variant_id: definition, update_time: expected_update_time, expected_versions, items = [] } = record;
  const send = (method: string, path: string, more: object) =>
    api(path, { method, body: JSON.stringify({ ...fields, ...more }) });
  if (definition)
    return send('PATCH', definitionPath(definition), { store_id: storeId, expected_update_time, expected_versions });
  return send('PUT', assignmentPath(id), { expected_versions, items: items.map(({ item_id }) => ({ item_id })) });
}

export function deleteVariant(api: Api, id: number, record: VariantRecord): Promise<unknown> {
  const { shared_variant_id: definition, update_time: expected_update_time, expected_versions } = record;
  if (!definition) return api(assignmentPath(id), { method: 'DELETE' });
  const body = JSON.stringify({ expected_update_time, expected_versions });
  return api(definitionPath(definition), { method: 'DELETE', body });
}
