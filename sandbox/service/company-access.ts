import type { Company } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { ServiceError } from './service-error';
import type { Records } from './store/records';

/** A client company, with what the platform's staff decide about it. */
export interface ClientCompany extends Company, Row {
  id: number;
  public_id?: string;
  create_time: number;
  /** For showing around: nobody deletes it. */
  protected_demo?: boolean;
  /** Anything else is active. */
  status?: string;
  suspension_reason?: string | null;
}

export function isOpenCompany(records: Records, id: number | null | undefined): boolean {
  const status = records.get<ClientCompany>('companies', id ?? 0)?.status;
  return status !== 'suspended' && status !== 'shutdown';
}

/** Said only to those who have shown that they belong to the company. */
export function requireOpenCompany(records: Records, id: number): void {
  if (isOpenCompany(records, id)) return;
  throw new ServiceError(
    403,
    'COMPANY_SUSPENDED',
    'Your company’s access to Kuvo POS is suspended. Its owner can ask Kuvo POS to open it again. Unsent sales stay on this register.',
  );
}
