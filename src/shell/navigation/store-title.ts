import type { Store, User } from '../../shared/records';

/** Accounts of the platform's own staff, who work for client companies. */
export function isOperator(user: User | undefined): boolean {
  return user?.role === 'admin_it_provider' || user?.role === 'admin_operation_provider';
}

/** An outlet among those of other brands. */
export function storeTitle({ brand_name, name }: Store): string {
  return brand_name ? `${brand_name} · ${name}` : name;
}
