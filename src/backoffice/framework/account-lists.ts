import type { Company, User } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { currentStore } from '../../shell/current-outlet';
import { api } from '../../shell/request/request';
import { cachedPosRequest } from '../../shell/request/request-cache';

/** The people of the current outlet's company. */
export function userList(force = false): Promise<ReplyTo<'GET /api/users'>['data']> {
  return list('users', `/api/users?company_id=${currentStore()?.company_id ?? ''}`, force);
}

/** The platform operator's own people. */
export function providerUserList(force = false): Promise<User[]> {
  return list('providerUsers', '/api/provider-users', force);
}

/** The platform operator's clients. */
export function providerCompanyList(force = false): Promise<Company[]> {
  return list('providerCompanies', '/api/provider/companies', force);
}

/** Each list is read once in a cache generation. */
function list<Row>(key: string, address: string, force: boolean): Promise<Row[]> {
  const load = async () => (await api<{ data: Row[] }>(address)).data;
  return cachedPosRequest(key, force, load, Number.POSITIVE_INFINITY);
}
