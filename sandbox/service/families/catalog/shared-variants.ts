/*
 * Serves the routes for a variant that several items share, and for the variant of a single item.
 * A definition is kept once in "shared-variants", and the items' own rows in "variants" point to
 * it through shared_variant_id, so a change or removal of the definition is carried to those rows
 * within one records.together. Replies hand out expected_versions, and the client sends them back
 * with its next change, which is refused with 409 if a row has changed since. Rights, outlet and
 * existence are checked in find before a body is read.
 */
import type { PermissionAction } from '../../../../src/shared/records';
import type { VariantNames } from '../../../../src/shared/requests/service/catalog';
import { requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { requireVersion } from '../../rows/versions';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Records } from '../../store/records';
import { withoutFormerNames } from './former-names';

/** Kept as variants without an item. */
export type SharedVariant = Omit<VariantRow, 'item_id' | 'shared_variant_id'>;

/** The name in another language stands beside those of the languages that registers know. */
type VariantRow = KeptRow<'variants'> & { bilingual_name?: string };

/**
 * Ties the name of a collection to the type of its rows, so that find returns the right type for
 * the name it is given.
 */
interface Found {
  variants: VariantRow;
  'shared-variants': SharedVariant;
}

/** Variants that several items have, and what can be changed of those of one item. */
export const sharedVariants: Family = ({ records }) => {
  const find = <Type extends keyof Found>(
    type: Type,
    account: Account,
    action: PermissionAction,
    id: string,
  ): Found[Type] => {
    // Definitions need the same right as the variants of items. A row that does not exist and one
    // whose outlet requireStore does not grant end in the same "not found".
    requireRight(account, 'variants', action);
    const row = records.get<Found[Type]>(type, Number(id));
    if (!row || !requireStore(account, row.store_id)) throw notFound('This variant');
    return row;
  };
  // The id takes digits only, so Number(id) in find cannot become NaN.
  const definition = '/api/variants/definitions/:id{\\d+}';
  const assignment = '/api/variants/:id{\\d+}/assignments';

  return newRoutes()
    .post('/api/variants/definitions', async c => {
      requireRight(c.var.account, 'variants', 'create');
      const body = await bodyFields(c);
      const store_id = requireStore(c.var.account, body.store_id);
      const { company_id } = c.var.account.user;
      // Only the names and the outlet come from the body. The company is that of the account, and
      // the outlet has gone through requireStore.
      const fields = { ...namesOf(body), ...NEW, company_id, store_id };
      c.status(201);
      return { data: shownDefinition(records, records.create<SharedVariant>('shared-variants', fields)) };
    })
    .get(definition, c => ({
      data: shownDefinition(records, find('shared-variants', c.var.account, 'read', c.req.param('id'))),
    }))
    .patch(definition, async c => {
      const row = find('shared-variants', c.var.account, 'update', c.req.param('id'));
      const body = await bodyFields(c);
      requireVersion(row, body.expected_update_time);
      // Compares the rows of the items as well, since one of them may have changed while the
      // definition itself did not.
      requireVersions(variantsOf(records, row), body.expected_versions);
      const names = namesOf(body);
      const changed = records.together(() => {
        for (const variant of variantsOf(records, row))
          records.change('variants', variant, { ...names, ...withoutFormerNames(variant, names) });
        return records.change('shared-variants', row, { ...names, ...withoutFormerNames(row, names) });
      });
      return { data: shownDefinition(records, changed) };
    })
    .delete(definition, async c => {
      const row = find('shared-variants', c.var.account, 'delete', c.req.param('id'));
      const body = await bodyFields(c);
      requireVersion(row, body.expected_update_time);
      requireVersions(variantsOf(records, row), body.expected_versions);
      records.together(() => {
        // Removing a definition also takes the variant away from the items that had it.
        for (const variant of variantsOf(records, row)) records.remove('variants', variant);
        records.remove('shared-variants', row);
      });
      return c.body(null, 204);
    })
    .get(assignment, c => ({ data: shownVariant(find('variants', c.var.account, 'read', c.req.param('id'))) }))
    .put(assignment, async c => {
      const row = find('variants', c.var.account, 'update', c.req.param('id'));
      const body = await bodyFields(c);
      requireVersions([row], body.expected_versions);
      const names = namesOf(body);
      return { data: shownVariant(records.change('variants', row, { ...names, ...withoutFormerNames(row, names) })) };
    })
    .delete(assignment, c => {
      // Removes the variant of this one item; the definition and the rows of other items stay.
      records.remove('variants', find('variants', c.var.account, 'delete', c.req.param('id')));
      return c.body(null, 204);
    });
};

const NEW = { selection_type: 'single', is_required: false, is_for_sale: true } as const;

/** Registers show the name in their language, where there is one. */
function namesOf({ name, bilingual_name = '', group_name }: { [Name in keyof VariantNames]?: unknown }) {
  // A name of spaces counts as missing. " Large " becomes "Large" in both name and name_id, and an
  // empty group name is kept as null.
  const text = String(name ?? '').trim();
  if (!text) throw new ServiceError(422, 'MISSING_FIELD', 'Fill in "name".');
  return {
    name: text,
    name_id: text,
    bilingual_name: String(bilingual_name),
    group_name: group_name ? String(group_name) : null,
  };
}

const variantsOf = (records: Records, { id }: SharedVariant) =>
  records.list<VariantRow>('variants', { where: { shared_variant_id: id } });

/**
 * A row without update_time counts as 0, because JSON would leave out an undefined value and the
 * comparison would lose the field.
 */
const versionsOf = (rows: (SharedVariant | VariantRow)[]) =>
  rows.map(({ id, update_time = 0 }) => ({ id, update_time }));

function shownDefinition(records: Records, row: SharedVariant) {
  return { ...row, shared_variant_id: row.id, expected_versions: versionsOf(variantsOf(records, row)) };
}

function shownVariant(row: VariantRow) {
  return { ...row, expected_versions: versionsOf([row]), items: [{ item_id: row.item_id }] };
}

function requireVersions(rows: VariantRow[], expected: unknown): void {
  // Compares text, so the order of the rows and of the keys counts: the client has to return the
  // list just as it got it. For a definition without items that is [], and leaving the field out
  // is a conflict too.
  if (JSON.stringify(expected) !== JSON.stringify(versionsOf(rows)))
    throw new ServiceError(409, 'VARIANT_CHANGED', 'Somebody else has changed this variant. Open it again.');
}
