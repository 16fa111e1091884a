/*
 * Shows the platform's staff its client companies with their numbers of outlets and users,
 * suspends or reactivates a company, and lists the audit entries of such work. Every route first
 * checks that the account belongs to the staff. A change of status then goes through one of two
 * functions, which update the company and write the audit entry together. Suspending also ends the
 * sign-ins of the company's people.
 */
import type { ProviderCompany } from '../../../../../src/shared/requests/service/consoles/provider';
import { type Account, isOperator, type UserRow } from '../../../accounts';
import type { ClientCompany } from '../../../company-access';
import { type AuditEntry, noteProviderWork, PROVIDER_AUDIT } from '../../../provider-audit';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { requireProvider } from './provider-access';

const LONGEST_REASON = 500;

/** The platform's clients, who of them may work, and what its staff did about that. */
export const clientCompanies: Family = service =>
  newRoutes()
    .get('/api/provider/companies', c => {
      requireProvider(c.var.account);
      return { data: companiesOf(service) };
    })
    .patch('/api/provider/companies/:id{\\d+}/status', async c => {
      requireProvider(c.var.account);
      const { status, reason } = await bodyFields(c);
      const company = service.records.get<ClientCompany>('companies', Number(c.req.param('id')));
      if (!company) throw notFound('This company');
      // The reason is trimmed here, so one made of spaces counts as missing in suspend.
      // Reactivating ignores it.
      if (status === 'suspended') suspend(service, company, String(reason ?? '').trim(), c.var.account);
      else if (status === 'active') reactivate(service, company, c.var.account);
      else throw new ServiceError(422, 'INVALID_STATUS', 'A company is suspended or active.');
      const message = status === 'active' ? 'Company reactivated.' : 'Company access suspended.';
      return { message };
    })
    .get('/api/provider/audit', c => {
      requireProvider(c.var.account);
      return { data: service.records.list<AuditEntry>(PROVIDER_AUDIT, { sort: '-create_time' }) };
    });

/** The newest sign-ups first. */
function companiesOf({ records }: Service): ProviderCompany[] {
  // Counts for all companies with one query instead of one per company. A company without rows is
  // missing from the map, which is why the readers below fall back to 0.
  const countOf = (sql: string) =>
    new Map(records.query<{ id: number; count: number }>(sql, {}).map(({ id, count }) => [id, count]));
  const stores = countOf('SELECT company_id AS id, count(*) AS count FROM stores WHERE delete_time IS NULL GROUP BY 1');
  // Leaves out the platform's staff, who can carry a company_id too. The pattern covers
  // admin_it_provider and admin_operation_provider.
  const users = countOf(`SELECT company_id AS id, count(*) AS count FROM users
    WHERE delete_time IS NULL AND body ->> 'role' NOT LIKE 'admin_%_provider' GROUP BY 1`);
  return records.list<ClientCompany>('companies', { sort: '-create_time' }).map(company => ({
    id: company.id,
    brand_name: company.brand_name,
    legal_name: company.legal_name ?? '',
    public_id: company.public_id ?? `company-${company.id}`,
    business_type: company.business_type ?? '',
    status: company.status ?? 'active',
    suspension_reason: company.suspension_reason ?? null,
    create_time: company.create_time,
    email: company.email ?? '',
    store_count: stores.get(company.id) ?? 0,
    user_count: users.get(company.id) ?? 0,
  }));
}

/** Everybody of the company is out at once, on every device. */
function suspend(service: Service, company: ClientCompany, reason: string, { user }: Account): void {
  const { records, accounts } = service;
  // Checked before anything is touched, so a refused request signs nobody out. A reason of 500
  // characters passes, one of 501 does not.
  if (!reason || reason.length > LONGEST_REASON)
    throw new ServiceError(422, 'REASON_REQUIRED', `Enter a reason of up to ${LONGEST_REASON} characters.`);
  records.together(() => {
    // Staff accounts may be filed under a client company, so they are skipped; otherwise a
    // suspension could sign out the very operator who ordered it.
    for (const person of records.list<UserRow>('users', { company: company.id }))
      if (!isOperator(person)) accounts.signIns.endAllOf(person.id);
    records.change('companies', company, { status: 'suspended', suspension_reason: reason });
    note(service, user, 'company_suspended', company);
  });
}

/**
 * Clears the reason along with the status. Sign-ins that the suspension ended stay ended, so
 * people have to sign in again.
 */
function reactivate(service: Service, company: ClientCompany, { user }: Account): void {
  service.records.together(() => {
    service.records.change('companies', company, { status: 'active', suspension_reason: null });
    note(service, user, 'company_reactivated', company);
  });
}

function note(service: Service, user: UserRow, action: string, company: ClientCompany): void {
  const { id: entity_id, brand_name: company_name } = company;
  noteProviderWork(service, user, { action, entity_type: 'company', entity_id, company_name });
}
