/*
 * Makes up 900 usage events of the back office and two audit entries. Users from the caller and
 * from clientCompanies are pooled, and each event draws its user, time, menu and kind from one
 * Chance. Times are reckoned back from now, so the data keeps its age whenever it is built.
 */
import type { UsageEvent } from '../families/consoles/provider/usage';
import type { AuditEntry } from '../provider-audit';
import { Chance } from './chance';
import { clientCompanies } from './client-companies';
import type { MoreRows } from './more-rows';

const DAY_MS = 86_400_000;
const EVENTS = 900;

/** Which menus of the back office people use, and how much. */
const MENUS = {
  dashboard: 30,
  orders: 26,
  reports: 19,
  catalog: 17,
  customers: 9,
  operations: 8,
  team: 5,
  settings: 5,
  sales_report: 14,
  items: 12,
  promotions: 7,
  finance: 6,
  bookkeeping: 6,
  receivables: 3,
  attendance: 4,
  ingredients: 8,
  stock_documents: 5,
  coupons: 3,
  receipt_designer: 2,
  delivery_settings: 1,
};

/** What the platform's own staff did, and what they see of everybody's use. */
export const providerWork: MoreRows = ({ now, users }) => {
  const chance = new Chance(56);
  // Leaves out staff and users without a company, which is why company_id! holds below.
  const people = [...users, ...clientCompanies(now).users].filter(
    ({ company_id, role }) => company_id && role !== 'staff',
  );
  // Ids run from 1 to 900 while each time is drawn on its own, up to 29 days back, so the order of
  // ids isn't the order of time.
  const usage = Array.from({ length: EVENTS }, (_, index): UsageEvent => {
    const { id: user_id, company_id } = chance.pick(people);
    return {
      id: index + 1,
      time: now - chance.between(0, 29 * DAY_MS),
      menu_key: chance.weighted(MENUS),
      ...{
        surface: 'backoffice',
        event_type: chance.happens(0.4) ? 'click' : 'view',
        user_id,
        company_id: company_id!,
      },
    };
  });
  const putri = { user_name: 'Putri Awan', user_role: 'admin_it_provider' };
  const bagas = { user_name: 'Bagas Wirawan', user_role: 'admin_operation_provider' };
  // Written by hand, oldest first: 40 days ago, then 12.
  const audit: AuditEntry[] = [
    {
      id: 1,
      create_time: now - 40 * DAY_MS,
      ...putri,
      company_name: '',
      action: 'provider_user_created',
      entity_type: 'provider_user',
      entity_id: 91,
    },
    {
      id: 2,
      create_time: now - 12 * DAY_MS,
      ...bagas,
      company_name: 'Warung Senja',
      action: 'company_suspended',
      entity_type: 'company',
      entity_id: 3,
    },
  ];
  return { 'usage-events': usage, 'provider-audit': audit };
};
