/*
 * Lets an operator open another outlet for an existing company. The catalog gives the companies
 * with a time zone to suggest, and the POST creates the outlet from checked fields. Each creation
 * is remembered under the operator and the request id, so a repeated request returns the same
 * outlet instead of opening a second. Creating, remembering and noting it in the audit happen
 * together.
 */
import type { Store } from '../../../../src/shared/records';
import { DEFAULT_TIME_ZONE } from '../../../../src/shared/time/wall-clock';
import type { ClientCompany } from '../../company-access';
import type { Row } from '../../demo/demo-business';
import { openOutlet, requireTimeZone } from '../../new-outlet';
import { noteProviderWork } from '../../provider-audit';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { requireOperator } from './operator-session';

/**
 * Under this name the values map an operator's request to the id of the outlet that it opened.
 */
const OPENED = 'opened-outlet';
/**
 * Only these fields are taken from the body; whatever else it holds never reaches the outlet.
 */
const TEXTS = ['name', 'address', 'province', 'city', 'phone', 'email', 'timezone', 'daily_closing_time'] as const;

/** One more outlet for a company that is there already. */
export const newOutlets: Family = service => {
  const { records, values } = service;
  return newRoutes()
    .get('/api/zorim/outlets/catalog', () => {
      const companies = records.list<ClientCompany>('companies', { sort: 'brand_name' }).map(company => ({
        id: company.id,
        brand_name: company.brand_name ?? '',
        legal_name: company.legal_name ?? '',
        status: company.status ?? 'active',
        timezone: timeZoneOf(service, company),
      }));
      return { data: { companies } };
    })
    .post('/api/zorim/outlets', async c => {
      const { user } = requireOperator(service, c);
      const body = await bodyFields(c);
      // The operator's id is part of the key, so two operators who send the same request id don't
      // get each other's outlet.
      const key = `${user.id} ${body.request_id}`;
      if (!body.request_id) throw new ServiceError(422, 'REQUEST_ID', 'This request has no id.');
      // The outlet and its key belong in one step: an outlet stored without its key would be
      // opened again on a retry.
      const data = records.together(() => {
        // An unknown key becomes id 0, which must belong to no outlet. If the remembered outlet is
        // gone, a new one is opened and takes over the key.
        const known = records.get<Store & Row>('stores', values.get<number>(OPENED, key) ?? 0);
        if (known) return { outlet: known, reused: true };
        const company = records.get<ClientCompany>('companies', Number(body.company_id));
        if (!company) throw notFound('This company');
        const { id: company_id, brand_name, business_type = 'fnb' } = company;
        // What comes from the company stands after the body's fields, so it wins. A company
        // without a business type counts as 'fnb'.
        const outlet = openOutlet(service, { ...outletFields(body), company_id, brand_name, business_type });
        values.set(OPENED, key, outlet.id);
        const about = { entity_type: 'store', entity_id: outlet.id, company_name: brand_name };
        noteProviderWork(service, user, { action: 'outlet_created', ...about });
        return { outlet, reused: false };
      });
      // 201 for a new outlet, 200 for one that an earlier request had opened.
      c.status(data.reused ? 200 : 201);
      return { data };
    });
};

/**
 * The company's own zone comes first, then that of the first outlet found, and '' if neither has
 * one.
 */
function timeZoneOf({ records }: Service, { id, timezone }: ClientCompany): string {
  return String(timezone ?? records.first('stores', { company: id })?.timezone ?? '');
}

/**
 * Trims the texts, turns missing ones into '' and throws for bad ones before an outlet is created.
 * Only the name and the closing time must be given.
 */
function outletFields(body: Fields): Fields & { name: string } {
  const fields = Object.fromEntries(TEXTS.map(name => [name, String(body[name] ?? '').trim()]));
  const { name = '', timezone = '', daily_closing_time = '' } = fields;
  if (!name) throw new ServiceError(422, 'MISSING_FIELD', 'Enter a name for the outlet.');
  // Takes 00:00 to 23:59 with two digits each: '09:30' passes, while '9:30', '24:00' and an empty
  // text are refused.
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(daily_closing_time))
    throw new ServiceError(422, 'INVALID_TIME', 'Enter the time at which the outlet closes its day.');
  // A blank zone is '' and not undefined, hence || to reach the default. The result is checked
  // whether it was sent or filled in.
  const zone = timezone || DEFAULT_TIME_ZONE;
  requireTimeZone(zone);
  return { ...fields, name, timezone: zone };
}
