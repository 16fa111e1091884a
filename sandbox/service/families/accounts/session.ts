/*
 * Builds the record that a client starts from, out of the account in the request context and the
 * stored records. One route gives that record alone; the other requires the right to read pos and
 * adds what a register needs for one outlet. Both call sessionRecord, so what they tell about the
 * person has one shape.
 */
import type { Context } from 'hono';
import type { Boot, Company, SalesType } from '../../../../src/shared/records';
import type { ReplyTo } from '../../../../src/shared/requests/service';
import { requireRight } from '../../access';
import { isOperator, publicIdOf } from '../../accounts';
import { needsCashier } from '../../cashier-proofs';
import type { Row } from '../../demo/demo-business';
import { FLOOR_PAGES, openOrders } from '../../order-lists';
import { outletData } from '../../outlet-data';
import { queryOf } from '../../request-body';
import type { Call } from '../../routes';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';

const LANGUAGES = ['id', 'en', 'zh-CN', 'ko', 'ja'];

/** The session record: who is signed in, where they work and what they may do. */
export const session: Family = service =>
  newRoutes()
    .get('/api/bootstrap', c => sessionRecord(service, c))
    .get('/api/pos-access', c => {
      requireRight(c.var.account, 'pos', 'read');
      return { bootstrap: sessionRecord(service, c), ...registerStart(service, c) };
    });

/** What a register that opens needs at once. An outlet that the person has lost is left out: the session tells. */
function registerStart(service: Service, c: Call<'GET /api/pos-access'>): ReplyTo<'GET /api/pos-access'> {
  const { store_id, cashier_options, cashier_startup } = queryOf(c);
  // The query holds text, so the id is made a number first. What is not numeric becomes NaN, which
  // equals no id, and the reply then carries the bootstrap alone.
  if (!c.var.account.stores.some(({ id }) => id === Number(store_id))) return {};
  const outlet = outletData(service, c);
  // Read only when the query asks for it; otherwise the spread in the return leaves the key out of
  // the reply.
  const cashierStartup = cashier_startup && {
    cashierProfile: outlet.profile(),
    posLayout: outlet.layout(),
    salesTypes: outlet.rows<SalesType>('sales-types'),
    floorOrders: openOrders(service, outlet.store),
  };
  // Only '0' declines the sales options, so a query that doesn't mention them gets them. The page
  // sizes come either way.
  const cashierOptions = { ...FLOOR_PAGES, ...(cashier_options !== '0' && outlet.salesOptions()) };
  return { cashierOptions, ...(cashierStartup && { cashierStartup }) };
}

/**
 * The client learns whether there is a PIN, not its hash. An outlet must be chosen only when none
 * is selected and there is a choice: with selected_store_id null, two stores give true and one
 * gives false.
 */
function sessionRecord(service: Service, c: Context<RequestContext>): Boot {
  const { user, stores, permissions, signIn } = c.var.account;
  return {
    user: {
      id: user.id,
      public_id: publicIdOf(user),
      name: user.name,
      role: user.role,
      ...(user.work_mode ? { work_mode: user.work_mode } : {}),
      company_id: user.company_id,
      employee_number: user.employee_number ?? '',
      has_pos_pin: user.pos_pin_hash !== null,
    },
    company: service.records.get<Company & Row>('companies', user.company_id)!,
    ...(isOperator(user) && {
      companies: service.records.list<Company & Row>('companies'),
      migration_access: user.migration_access === true,
    }),
    stores,
    permissions,
    session: {
      selected_store_id: signIn.selected_store_id,
      requires_outlet_selection: signIn.selected_store_id === null && stores.length > 1,
      offline_allowed: true,
    },
    pos_entry: permissions.pos?.read === true,
    pos_role_policy: { zazavevo_dependency: needsCashier(permissions) },
    pos_cancel_with_approval: 1,
    pos_order_event_poll_v1: 1,
    // Customers' links lead to the browser's address even when the tablet asks.
    public_base_url: `http://localhost:${new URL(c.req.url).port}`,
    language: languageOf(c.req.header('Accept-Language')),
    epoch_time: service.now(),
  };
}

/**
 * Only the start of the header counts: 'en-US,en;q=0.9' gives 'en', while 'fr-FR,en;q=0.8' gives
 * 'id', as a missing header does.
 */
function languageOf(accepted = ''): string {
  return LANGUAGES.find(language => accepted.startsWith(language)) ?? 'id';
}
