/*
 * Shows operators, for one company, what the register behind each open sign-in last reported. The
 * path goes from the company's users to their open sign-ins and on to the page report of each
 * session, which describe turns into labels and stateOf into one word.
 */
import { describe } from '../../../../src/offline/lite/pos-page-report';
import type { Store } from '../../../../src/shared/records';
import type { UserRow } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { pageReportOf } from '../../page-reports';
import { queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';
import { SIGN_IN_LASTS } from '../../sign-ins';
import { companiesWithOutlets } from './company-choices';

const MOST = 200;

/** The page that each signed-in register last told of. */
export const registerActivity: Family = service => {
  const { records, accounts, now } = service;
  return newRoutes()
    .get('/api/zorim/pos-activity/companies', () => ({ data: companiesWithOutlets(service) }))
    .get('/api/zorim/pos-activity', c => {
      // Without store_id all open sign-ins are listed, also those that have chosen no outlet.
      const { company_id, store_id } = queryOf(c);
      const company = records.get('companies', Number(company_id));
      if (!company) throw notFound('This company');
      const found = records.list<UserRow>('users', { company: company.id, sort: 'name' }).flatMap(user =>
        accounts.signIns
          .openOf(user.id)
          .filter(({ selected_store_id }) => !store_id || selected_store_id === Number(store_id))
          .map(signIn => {
            const page = describe(pageReportOf(service, signIn.session_id), now());
            // An expired sign-in is reported as such whatever its page says, though the page
            // itself is still sent along.
            const isOver = (signIn.begin_time ?? 0) + SIGN_IN_LASTS < now();
            return {
              name: user.name,
              login: user.email,
              client_kind: signIn.device_id ? 'app' : 'browser',
              session_id: signIn.session_id,
              outlet_name: records.get<Store & Row>('stores', signIn.selected_store_id ?? 0)?.name ?? '',
              page: page ? { label: page.label, state_label: page.state_label, reported_at: page.at } : null,
              state: isOver ? 'login-expired' : stateOf(page),
            };
          }),
      );
      // Cut only after all are collected, so that the answer can tell of it: 201 found gives 200
      // and truncated.
      const sessions = found.slice(0, MOST);
      return { data: { sessions, observed_time: now(), truncated: found.length > MOST } };
    });
};

/**
 * The order decides: an old report is stale whichever page it names, and a register outside the
 * sales page is told as that even when its page is hidden.
 */
function stateOf(page: ReturnType<typeof describe>): string {
  if (!page) return 'unreported';
  if (!page.recent) return 'stale';
  if (page.key === 'outside-pos') return 'outside-pos';
  return page.visible ? 'recent' : 'background';
}
