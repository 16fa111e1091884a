/*
 * Previews and carries out the deletion of a company or one of its outlets. The preview counts the
 * rows by table and keeps those counts under a token, together with a phrase to type. The delete
 * route checks password, token and phrase, stores a job and answers at once, while the job backs
 * up the database, deletes and records its outcome. Callers follow it by its public id. Preview
 * and deletion find their rows through the same filters, so a change to these affects both.
 */
import { randomUUID } from 'node:crypto';
import type { Store } from '../../../../src/shared/records';
import type { TenantDeletionJob } from '../../../../src/shared/requests/service/consoles/tenants';
import { isActive, type UserRow } from '../../accounts';
import type { ClientCompany } from '../../company-access';
import type { Row } from '../../demo/demo-business';
import { deletePreviewed, keepPreview, requirePreview } from '../../previewed-deletion';
import { noteProviderWork } from '../../provider-audit';
import { bodyFields } from '../../request-body';
import { REQUEST_LOG } from '../../request-log';
import { tokenDigest } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { RecordFilter } from '../../store/record-filter';
import { requireOperator, requirePasswordAgain } from './operator-session';

const KIND = 'tenant';
const JOBS = 'tenant-job';
/** What happened stays known, whoever is gone. */
const KEPT = [REQUEST_LOG, 'provider-audit', 'sql-audits', 'open-letters', 'workspace-accounts'];

/** A company with all that belongs to it, or one of its outlets. */
interface Scope {
  company: number;
  /**
   * Left out when the whole company goes; the functions below choose their path by this field.
   */
  outlet?: number;
}

interface Job extends TenantDeletionJob {
  /** The digest of its preview's token. */
  preview: string;
  status: 'running' | 'completed' | 'failed';
}

/** Deletes companies and outlets for ever: what the preview counted, or nothing. */
export const tenants: Family = service => {
  const { records, values } = service;
  const path = '/api/zorim/tenants';
  // Runs on after the reply has gone, so its outcome can only be told through the stored job.
  // Whatever fails in the try block ends up there as a failed status with a code and message.
  const run = async (key: string, job: Job, user: UserRow, asked: { token: unknown; phrase: unknown }) => {
    const keep = (more: Partial<Job>) => values.set(JOBS, key, { ...job, ...more });
    try {
      // Comes first: if the backup fails, the error skips the deletion and no row is touched.
      const backup_name = await service.database().backUp();
      const { rows_deleted } = deletePreviewed<Scope, { rows_deleted: number }>(
        service,
        user.id,
        { kind: KIND, ...asked },
        {
          // Counts again at the time of deletion, for comparison with the counts that the preview
          // kept.
          find: scope => countsOf(service, scope),
          remove: scope => {
            // Must come before the removal, because the note reads the company's name from a row
            // that may be about to go.
            noteDeletion(service, user, scope);
            return remove(service, scope);
          },
        },
      );
      keep({ status: 'completed', result: { rows_deleted, backup_name }, file_cleanup: { pending: 0, blocked: 0 } });
    } catch (error) {
      // A ServiceError brings its own code; other errors are recorded as DELETION_FAILED with
      // their message.
      const { code = 'DELETION_FAILED', message } =
        error instanceof ServiceError ? error.body.error : { message: (error as Error).message };
      keep({ status: 'failed', error: { code, message } });
    }
  };
  return newRoutes()
    .get(`${path}/`, () => {
      // An outlet's delete_time only tells active from not active here: null or 1, not a moment in
      // time.
      const data = records.list<ClientCompany>('companies', { sort: 'brand_name' }).map(company => ({
        id: company.id,
        name: company.brand_name,
        protected_demo: company.protected_demo === true,
        outlets: records
          .list<Store & Row>('stores', { company: company.id })
          .map(store => ({ id: store.id, name: store.name, delete_time: isActive(store) ? null : 1 })),
      }));
      return { data };
    })
    .post(`${path}/preview`, async c => {
      const { type, id } = await bodyFields(c);
      const outlet = type === 'outlet' ? records.get<Store & Row>('stores', Number(id)) : undefined;
      if (type === 'outlet' && !outlet) throw notFound('This outlet');
      // For an outlet the company comes from the outlet's own row, so the request cannot pair it
      // with another company.
      const company = records.get<ClientCompany>('companies', outlet?.company_id ?? Number(id));
      if (!company) throw notFound('This company');
      const scope: Scope = { company: company.id, ...(outlet && { outlet: outlet.id }) };
      const counts = countsOf(service, scope);
      // These users keep their accounts and lose only this outlet from their list, so the preview
      // shows them as detached.
      const assigned = outlet ? usersOf(service, scope) : [];
      const name = outlet?.name ?? company.brand_name;
      // An outlet named "Blue Cup" asks for "DELETE BLUE CUP".
      const phrase = `DELETE ${name.toUpperCase()}`;
      const blockers = company.protected_demo
        ? [{ code: 'PROTECTED_DEMO', message: 'This demo company is protected.' }]
        : [];
      const user = requireOperator(service, c).user.id;
      // A protected company still gets its counts and the blocker shown, but no preview is kept
      // for it.
      const data = {
        company: { name: company.brand_name },
        ...(outlet && { outlet: { name: outlet.name } }),
        rows: counts.reduce((sum, { rows }) => sum + rows, 0),
        counts: counts.map(({ table_name, rows }) => ({ table_name, rows })),
        retained: ['request log and audit history', 'accounts of the platform', 'issued letters'],
        notes: outlet
          ? ['Members, staff and settings of the company stay.']
          : ['Everybody of this company is signed out, and no one of it can sign in again.'],
        blockers,
        detached: assigned.length ? [{ table_name: 'users', rows: assigned.length }] : [],
        confirmation_phrase: phrase,
        eligible: !blockers.length,
        preview_token: blockers.length ? '' : keepPreview(service, user, { kind: KIND, scope, phrase }, counts),
      };
      return { data };
    })
    .post(`${path}/delete`, async c => {
      const { preview_token: token, confirmation: phrase, password } = await bodyFields(c);
      await requirePasswordAgain(service, c, password);
      const { user } = requireOperator(service, c);
      requirePreview(service, user.id, { kind: KIND, token, phrase });
      // Whoever missed the reply asks again, and follows the same job.
      const preview = tokenDigest(String(token));
      // Jobs hold the digest of the token, so the request's token is digested before the
      // comparison.
      const begun = values.entries<Job>(JOBS).find(([, job]) => job.preview === preview)?.[1];
      if (begun) return { data: shown(begun) };
      const job: Job = { public_id: randomUUID(), preview, status: 'running' };
      // Stored before the work begins, with nothing awaited since the lookup above. A second
      // request with the same token therefore finds this job and does not start another.
      values.set(JOBS, job.public_id, job);
      // Not awaited, so that the caller gets the running job at once and then asks for its state.
      run(job.public_id, job, user, { token, phrase });
      c.status(202);
      return { data: shown(job) };
    })
    .get(`${path}/jobs/:id`, c => {
      const job = values.get<Job>(JOBS, c.req.param('id'));
      if (!job) throw notFound('This deletion');
      return { data: shown(job) };
    });
};

/**
 * Keeps the preview's digest out of replies.
 */
const shown = ({ preview: _kept, ...job }: Job) => job;

/** Which rows of a type go. Some know only their outlet, and companies and outlets are rows themselves. */
function filtersOf({ records }: Service, type: string, { company, outlet }: Scope): RecordFilter[] {
  // Not by `store`, which also finds what belongs to no outlet.
  if (outlet) return [type === 'stores' ? { ids: [outlet] } : { where: { store_id: outlet } }];
  // A company's own row is found by its id, while the rows that belong to it are found by the
  // company filter.
  if (type === 'companies') return [{ ids: [company] }];
  // Company 7 with outlets 3 and 4 gives two filters: company 7, and store_id 3 or 4. Without
  // outlets the second is dropped. The outlets are read from their rows, so this works only as
  // long as those exist.
  const outlets = records.list('stores', { company }).map(({ id }) => id);
  return [{ company }, ...(outlets.length ? [{ where: { store_id: outlets } }] : [])];
}

/** By table, with the latest change: anything that differs by then keeps the deletion from happening. */
function countsOf(service: Service, scope: Scope) {
  const { records } = service;
  return records
    .types()
    .filter(type => !KEPT.includes(type))
    .flatMap(type => {
      // Keyed by id, because a row that carries both company and outlet matches both filters and
      // must count once.
      const found = new Map<number, unknown>();
      for (const filter of filtersOf(service, type, scope))
        for (const { id, update_time } of records.list(type, filter)) found.set(id, update_time);
      const latest = Math.max(...[...found.values()].map(Number));
      // Tables without a matching row are left out. The type stays beside the display name
      // ("queue-entries" becomes "queue_entries") because the removal needs it.
      return found.size ? [{ table_name: type.replaceAll('-', '_'), type, rows: found.size, latest }] : [];
    });
}

/**
 * Meant for a scope with an outlet. Users without a list of outlets are not found, as they are not
 * tied to this one.
 */
function usersOf({ records }: Service, { company, outlet }: Scope): UserRow[] {
  return records.list<UserRow>('users', { company }).filter(({ store_ids }) => store_ids?.includes(outlet!));
}

function noteDeletion(service: Service, user: UserRow, { company, outlet }: Scope): void {
  const company_name = service.records.get<ClientCompany>('companies', company)?.brand_name ?? '';
  const [action, entity_type] = outlet ? ['outlet_deleted', 'store'] : ['company_deleted', 'company'];
  noteProviderWork(service, user, { action, entity_type, entity_id: outlet ?? company, company_name });
}

/**
 * Counts first, since the rows are gone afterwards; the counts also name the types to erase. Users
 * are dealt with before any row is erased, because a company's sign-ins are ended by the ids of
 * its user rows.
 */
function remove(service: Service, scope: Scope): { rows_deleted: number } {
  const { records, accounts } = service;
  const counts = countsOf(service, scope);
  if (scope.outlet)
    for (const user of usersOf(service, scope)) {
      // With outlet 5 going, [3, 5] becomes [3] and the user stays active; [5] becomes empty and
      // the user is deactivated.
      const store_ids = user.store_ids!.filter(id => id !== scope.outlet);
      // None at all would mean every outlet.
      records.change('users', user, { store_ids, ...(!store_ids.length && { active: false }) });
    }
  else for (const { id } of records.list<Row>('users', { company: scope.company })) accounts.signIns.endAllOf(id);
  // Outlets last: they tell which rows are the company's.
  const order = [...counts].sort((one, other) => Number(one.type === 'stores') - Number(other.type === 'stores'));
  // The filters are built anew for each type, so a company's outlets must still be there until the
  // other types are done.
  for (const { type } of order) for (const filter of filtersOf(service, type, scope)) records.eraseAll(type, filter);
  return { rows_deleted: counts.reduce((sum, { rows }) => sum + rows, 0) };
}
