/*
 * Keeps a sales type in step with the fee its platform takes. Writing one creates, changes or
 * removes that fee and stores its id in `data.platform_fee_id`, by which the next write or a
 * deletion finds it again. Reading puts the full fees beside their ids.
 */
import type { Fee } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import type { CollectionOf, KeptRow } from '../../rows/collections';
import type { Service } from '../../service';
import { ServiceError } from '../../service-error';

type TypeRow = KeptRow<'sales-types'>;

/** Where orders come from, what that costs, and which prices hold there. */
export const salesTypes: CollectionOf<'sales-types'> = {
  path: '/api/sales-types',
  right: 'features',
  readable: true,
  required: ['name', 'category'],
  initial: { platform: '', fee_ids: [], active: true },
  written({ service, row, before }) {
    if (row) keepWhole(service, row);
    else dropPlatformFee(service, before!);
  },
  shown: ({ records }, rows) => {
    // Fees are read once for all rows. An id whose fee is gone yields an empty array, which
    // `flatMap` drops.
    const fees = new Map(records.list<Fee & Row>('fees').map(fee => [fee.id, fee]));
    return rows.map(row => ({
      ...row,
      fees: (row.fee_ids ?? []).flatMap(id => fees.get(id) ?? []),
      ...(row.multi_menu && { data_json: JSON.stringify({ ...row.data, fee_ids: row.fee_ids }) }),
    }));
  },
};

/** What follows from a sales type's own fields: how the register serves it, and the fee of its platform. */
function keepWhole({ records }: Service, row: TypeRow): void {
  // Refused before any fee is touched.
  if (row.multi_menu && !records.get('sales-types', Number(row.multi_menu.parent_sales_type_id)))
    throw new ServiceError(422, 'NO_BASE_SALES_TYPE', 'Choose a base sales type.');
  const known = records.get<Fee & Row>('fees', row.data?.platform_fee_id ?? 0);
  // The platform's fee is left out here and added again at the end if it is kept, so it never
  // stands in the list twice.
  const others = (row.fee_ids ?? []).map(Number).filter(id => id !== known?.id);
  // What was sent for the fee overrides these defaults, as it is spread last.
  const fee = row.platform_fee && {
    name: row.name,
    fee_type: 'other' as const,
    enabled: true,
    is_global: false,
    apply_scope: 'order' as const,
    ...row.platform_fee,
  };
  const own = { store_id: row.store_id, company_id: row.company_id };
  if (known && !fee) records.remove('fees', known);
  // A known fee is changed in place and so keeps its id. Only a new one is given the outlet and
  // company of its sales type.
  const kept = fee && (known ? records.change('fees', known, fee) : records.create('fees', { ...fee, ...own }));
  // With `fee_ids` [4, 9] and 9 the platform's, the list stays [4, 9] while that fee is kept and
  // becomes [4] once it is taken away, with `platform_fee_id` null.
  records.change('sales-types', row, {
    channel: row.category === 'take_away' ? 'pickup' : row.category,
    status: row.active ? 'active' : 'inactive',
    fee_ids: kept ? [...others, kept.id] : others,
    data: { ...row.data, platform_fee_id: kept?.id ?? null },
  });
}

function dropPlatformFee({ records }: Service, type: TypeRow): void {
  // Only the platform's fee goes with its sales type; the others in `fee_ids` stay.
  const fee = records.get('fees', type.data?.platform_fee_id ?? 0);
  if (fee) records.remove('fees', fee);
}
