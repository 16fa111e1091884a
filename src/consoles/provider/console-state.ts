import type { Boot, Store } from '../../shared/records';
import type {
  ProviderAuditEntry,
  ProviderCompany,
  ProviderUser,
} from '../../shared/requests/service/consoles/provider';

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
