import type { Boot, Store } from '../../shared/records';

/** One client company of the service. */
export interface ProviderCompany {
  id: number;
  brand_name: string;
  legal_name: string;
  public_id: string;
  business_type?: string;
  /** Anything else than "suspended" and "shutdown" is active. */
  status?: string;
  create_time: number;
  user_count?: number;
  store_count?: number;
  email?: string;
  suspension_reason?: string;
}

/** Somebody of the platform's own staff. */
export interface ProviderUser {
  id: number;
  name: string;
  email: string;
  phone?: string | null;
  role: string;
  active: boolean;
  employee_number?: string | null;
}

export interface ProviderAuditEntry {
  create_time: number;
  user_name?: string;
  user_role?: string;
  action: string;
  entity_type: string;
  entity_id?: number | null;
  company_name?: string;
}

/** What the views share; it lives as long as the page. */
export const state = {
  boot: null as Boot | null,
  companies: [] as ProviderCompany[],
  stores: [] as Store[],
  users: [] as ProviderUser[],
  audits: [] as ProviderAuditEntry[],
};

/** The system's owners may do everything, others only look at some views. */
export function isIT(): boolean {
  return state.boot?.user.role === 'admin_it_provider';
}
