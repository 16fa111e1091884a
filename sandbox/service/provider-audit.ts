import type { UserRow } from './accounts';
import type { ClientCompany } from './company-access';
import type { Row } from './demo/demo-business';
import type { Service } from './service';

/** What staff of the platform did to a client company, or to each other. No request changes or removes an entry. */
export interface AuditEntry extends Row {
  create_time: number;
  user_name: string;
  user_role: string;
  action: string;
  entity_type: string;
  entity_id: number | null;
  /** The company may be gone one day, its name stays. */
  company_name: string;
}

export const PROVIDER_AUDIT = 'provider-audit';

export function noteProviderWork(
  { records }: Service,
  { name, role }: UserRow,
  entry: Pick<AuditEntry, 'action' | 'entity_type' | 'entity_id'> & { company_name?: string },
): void {
  records.create(PROVIDER_AUDIT, { company_name: '', ...entry, user_name: name, user_role: role });
}

/** Whoever hands out a way into somebody's account is known. */
export function noteIssuedPassword(
  service: Service,
  operator: UserRow,
  action: 'temporary_password_issued' | 'support_login_issued',
  { id, company_id }: UserRow,
): void {
  const company_name = service.records.get<ClientCompany>('companies', company_id ?? 0)?.brand_name ?? '';
  noteProviderWork(service, operator, { action, entity_type: 'user', entity_id: id, company_name });
}
