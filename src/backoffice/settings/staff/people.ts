import type { Employee, StaffRole } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { cachedPosRequest, resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { framework } from '../../../subsystems';

/** Who runs the company, or the platform: only they set passwords, and change owners. */
export const leadsCompany = (): boolean =>
  ['admin_store', 'admin_it_provider', 'admin_operation_provider'].includes(state.boot!.user.role);

export const companyQuery = (): string => `company_id=${currentStore()?.company_id ?? ''}`;

export const people = async (force = false): Promise<Employee[]> => await framework.userList(force);

/** Nobody for who may not see them. */
export const peopleIfAllowed = async (force = false): Promise<Employee[]> => (can('users') ? people(force) : []);

/** What people can be given; also for who may not see what it allows. */
export function employeeRoleOptions(force = false): Promise<Pick<StaffRole, 'id' | 'name' | 'active'>[]> {
  if (can('roles')) return resource('roles', force);
  const query = companyQuery();
  const read = async () => (await api<ReplyTo<'GET /api/users/role-options'>>(`/api/users/role-options?${query}`)).data;
  const key = `employee-role-options:${currentStore()?.company_id ?? ''}`;
  return cachedPosRequest(key, force, read, Number.POSITIVE_INFINITY);
}

/** Those that the signed-in person works in as well. */
export function outletNames({ store_ids = [] }: Pick<Employee, 'store_ids'>): string {
  const outlets = state.boot?.stores ?? [];
  return outlets
    .filter(({ id }) => store_ids.includes(id))
    .map(({ name }) => name)
    .join(', ');
}
