/*
 * Reads, changes and deletes a variant at the service, which keeps it in one of two places: as a
 * definition that items share, or as a variant with its own assignments. Reading follows a row to
 * its definition if it has one. Changing and deleting then go by the `shared_variant_id` of the
 * record that was read, and send back the versions found in it.
 */
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import type { NamedVariant, VariantNames } from '../../../shared/requests/service/catalog';
import type { Services } from '../../../shared/screen/services';

type Api = Services['api'];

const definitionPath = (id: number) => `/api/variants/definitions/${id}`;
const assignmentPath = (id: number) => `/api/variants/${id}/assignments`;

/** The record behind a row of the variants' list, where a negative id stands for a definition. */
export async function readVariant(api: Api, id: number): Promise<NamedVariant> {
  type Reply = ReplyTo<'GET /api/variants/definitions/{id}' | 'GET /api/variants/{id}/assignments'>;
  const read = async (path: string) => (await api<Reply>(path)).data;
  // Row -3 reads definition 3 directly. Row 8 reads its assignments first and, if these name
  // definition 3, reads that as well.
  if (id < 0) return read(definitionPath(-id));
  const record = await read(assignmentPath(id));
  return record.shared_variant_id ? read(definitionPath(record.shared_variant_id)) : record;
}

export async function readGroupNames(api: Api, storeId: number): Promise<string[]> {
  const { data } = await api<ReplyTo<'GET /api/variant-groups'>>(`/api/variant-groups?store_id=${storeId}`);
  return data.map(({ name }) => name);
}

/**
 * `record` is the variant as it was read, whose versions are sent along; `fields` are the new
 * names.
 */
interface Saved {
  id: number;
  storeId: number;
  record: NamedVariant;
  fields: VariantNames;
}

export function sendVariant(api: Api, { id, storeId, record, fields }: Saved): Promise<unknown> {
  // The record decides the address, not the sign of `id`: a row with a positive id can still lead
  // to a definition.
  const { shared_variant_id: definition, update_time: expected_update_time, expected_versions, items = [] } = record;
  type Definition = SentTo<'PATCH /api/variants/definitions/{id}'>;
  type Assignment = SentTo<'PUT /api/variants/{id}/assignments'>;
  const send = <Sent extends Definition | Assignment>(
    method: string,
    path: string,
    more: Omit<Sent, keyof VariantNames>,
  ) => api(path, { method, body: JSON.stringify({ ...fields, ...more }) });
  if (definition)
    return send<Definition>('PATCH', definitionPath(definition), {
      store_id: storeId,
      expected_update_time,
      expected_versions,
    });
  // Sends the items back as they were read, by id alone, since this form changes names and not
  // assignments.
  return send<Assignment>('PUT', assignmentPath(id), {
    expected_versions,
    items: items.map(({ item_id }) => ({ item_id })),
  });
}

export function deleteVariant(api: Api, id: number, record: NamedVariant): Promise<unknown> {
  const { shared_variant_id: definition, update_time: expected_update_time, expected_versions } = record;
  // Without a definition the row's own id is enough and no body is sent.
  if (!definition) return api(assignmentPath(id), { method: 'DELETE' });
  const body = JSON.stringify({
    expected_update_time,
    expected_versions,
  } satisfies SentTo<'DELETE /api/variants/definitions/{id}'>);
  return api(definitionPath(definition), { method: 'DELETE', body });
}
