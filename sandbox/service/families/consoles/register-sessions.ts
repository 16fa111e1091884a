/*
 * Lists a company's sign-ins on registers, ends them, and asks registers to sync or to update
 * their app. A request goes to the outlet through askRegister, while a note under ASKED ties its
 * id to one session. The state of a request is not stored: syncRequest and updateRequest work it
 * out at each reading from that note, the outlet's pending work and the reported results.
 */
import type { Store } from '../../../../src/shared/records';
import type { SyncRequest, UpdateRequest } from '../../../../src/shared/requests/service/consoles/registers';
import type { UserRow } from '../../accounts';
import type { ClientCompany } from '../../company-access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { askRegister, requestedWork } from '../../requested-work';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { type OpenSignIn, SIGN_IN_LASTS } from '../../sign-ins';
import type { Fields } from '../../store/records';
import { companiesWithOutlets } from './company-choices';

/**
 * Keys are session and kind, such as "17:sync", so a newer request replaces the note of the former
 * one of its kind.
 */
const ASKED = 'register-asked';
const SYNC_HOLDS = 24 * 3_600_000;

/** What was asked of one register, to tell what came of it. */
interface Asked {
  request_id: string;
  /**
   * Compared with the service's clock at each reading; nothing has to clear the note when the time
   * is over.
   */
  expires_at: number;
}

/** Who sells on which register, and what operators ask of these. */
export const registerSessions: Family = service => {
  const path = '/api/zorim/pos-sessions';
  const sessionOf = ({ company_id, session_id, user_id }: Fields) => {
    // Session, user and company must all fit together; a session id paired with another user's id
    // is not found.
    const found = sessionsOf(service, Number(company_id)).find(
      ({ signIn, user }) => signIn.session_id === Number(session_id) && user.id === Number(user_id),
    );
    if (!found) throw notFound('This sign-in');
    return found.signIn;
  };
  // Returns just the arguments of syncRequest and updateRequest, so that the routes can spread
  // them and answer with the state of what was asked a moment ago.
  const ask = (fields: Fields, what: 'sync' | 'update') => {
    const { session_id, selected_store_id } = sessionOf(fields);
    // Work is asked of an outlet, so a sign-in without one has nowhere to send it. The listing
    // tells the same by its two can_request fields.
    if (!selected_store_id) throw new ServiceError(409, 'NO_OUTLET', 'This register has not chosen its outlet yet.');
    const work = askRegister(service, { store_id: selected_store_id, [what]: true });
    const { request_id } = work[what]!;
    // An update brings its own end along, while a sync is given a day from now.
    const expires_at = what === 'update' ? work.update!.expires_at : service.now() + SYNC_HOLDS;
    service.values.set(ASKED, `${session_id}:${what}`, { request_id, expires_at } satisfies Asked);
    return [service, session_id, selected_store_id] as const;
  };
  return newRoutes()
    .get(`${path}/companies`, () => ({ data: companiesWithOutlets(service) }))
    .get(path, c => {
      const company = service.records.get<ClientCompany>('companies', Number(queryOf(c).company_id));
      if (!company) throw notFound('This company');
      const sessions = sessionsOf(service, company.id).map(({ signIn, user }) => {
        const store = signIn.selected_store_id;
        const { session_id, begin_time = 0 } = signIn;
        return {
          session_id,
          user_id: user.id,
          name: user.name,
          phone: user.phone,
          email: user.email,
          outlet_name: service.records.get<Store & Row>('stores', store ?? 0)?.name ?? '',
          selected_store_id: store,
          expired: begin_time + SIGN_IN_LASTS < service.now(),
          create_time: begin_time,
          can_request_sync: !!store,
          sync_request: store ? syncRequest(service, session_id, store) : null,
          can_request_app_update: !!store,
          app_update_request: store ? updateRequest(service, session_id, store) : null,
        };
      });
      return { data: { company: { id: company.id, name: company.brand_name }, sessions } };
    })
    .post(`${path}/release`, async c => {
      const { company_id, sessions } = await bodyFields(c);
      const asked = (sessions ?? []) as Fields[];
      if (asked.length > 200) throw new ServiceError(400, 'TOO_MANY', 'At most 200 sign-ins can be ended at once.');
      // Only sign-ins of this company can be ended. Rows that fit none are passed over without an
      // error: of three asked with one foreign, two end and the count is 2.
      const own = sessionsOf(service, Number(company_id));
      const ended = own.filter(({ signIn, user }) =>
        asked.some(row => Number(row.session_id) === signIn.session_id && Number(row.user_id) === user.id),
      );
      for (const { signIn } of ended) service.accounts.signIns.endSession(signIn.session_id);
      return { data: { revoked_session_count: ended.length } };
    })
    .post(`${path}/sync`, async c => ({ data: syncRequest(...ask(await bodyFields(c), 'sync'))! }))
    .post(`${path}/app-update`, async c => ({ data: updateRequest(...ask(await bodyFields(c), 'update'))! }));
};

function sessionsOf({ records, accounts }: Service, company: number): { signIn: OpenSignIn; user: UserRow }[] {
  return records
    .list<UserRow>('users', { company, sort: 'name' })
    .flatMap(user => accounts.signIns.onRegisters(user.id).map(signIn => ({ signIn, user })));
}

/** What a register tells of its work. */
interface Report extends Fields {
  /**
   * Both kinds of work share this shape: a sync is read by result, synced and remaining, an update
   * by status and the version codes.
   */
  result?: string;
  status?: string;
  synced?: number;
  remaining?: number;
  target_version_code?: number | null;
  installed_version_code?: number | null;
}

/**
 * Null means that nothing was asked of this session. A report with the same id settles the matter,
 * even after the time is over.
 */
function syncRequest(service: Service, session: number, store: number): SyncRequest | null {
  const asked = service.values.get<Asked>(ASKED, `${session}:sync`);
  if (!asked) return null;
  const { sync, results } = requestedWork(service, store);
  const report: Report | undefined = results.find(({ request_id }) => request_id === asked.request_id);
  if (report)
    return { ...asked, status: report.result ?? 'needs_attention', synced: report.synced, remaining: report.remaining };
  // Still waiting only while the outlet's pending sync is this very one and its time is not over.
  // Once another id has taken its place, this request shows as expired.
  const waits = sync?.request_id === asked.request_id && asked.expires_at > service.now();
  return { ...asked, status: waits ? 'queued' : 'expired' };
}

function updateRequest(service: Service, session: number, store: number): UpdateRequest | null {
  const asked = service.values.get<Asked>(ASKED, `${session}:update`);
  if (!asked) return null;
  const { update, results } = requestedWork(service, store);
  // If several reports carry this id, the last one counts.
  const report: Report | undefined = results.findLast(({ request_id }) => request_id === asked.request_id);
  const { target_version_code, installed_version_code } = report ?? {};
  const status = report?.status ?? (update?.request_id === asked.request_id ? 'queued' : 'expired');
  // Time ends only what is still queued, even if a report says so; any other reported status
  // stays. With expires_at 1000, a queued update is expired from 1000 on.
  const isOver = status === 'queued' && asked.expires_at <= service.now();
  return { ...asked, status: isOver ? 'expired' : status, target_version_code, installed_version_code };
}
