/*
 * Lists the outlets and tables that codes can be printed for, and draws those codes. The targets
 * route hands out ids, and the codes route takes them back as target_ids; both resolve company and
 * outlet through the same helper, so they know the same tables. Each code holds the address of the
 * outlet's menu, with the table's code added where there is one.
 */
import { setImmediate } from 'node:timers/promises';
import encodeQR from 'qr';
import type { Store, Table } from '../../../../src/shared/records';
import type { Target } from '../../../../src/shared/requests/service/consoles/qr-studio';
import { isActive } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type Routes, type Service } from '../../service';
import { notFound } from '../../service-error';

type Branded = Row & { name?: string; brand_name?: string; logo?: { url: string } | null; logo_url?: string };
type Outlet = Store & Branded;

/**
 * Cannot clash with a table's id, since those begin with "table-".
 */
const OUTLET_TARGET = 'outlet';

/** What the print studio makes its cards of. */
export const qrStudio: Family = service => qrStudioRoutes(service, '/api/zorim/qr-studio');

type StudioBase = '/api/zorim/qr-studio' | '/api/zorim/ext/qr-studio';

/** The same below another address, behind the session's check of that one. */
export function qrStudioRoutes({ records }: Service, base: StudioBase): Routes {
  const outletsOf = (company: Row) => records.list<Outlet>('stores', { company: company.id });
  const chosen = (companyId: unknown, storeId: unknown) => {
    const company = records.get<Branded>('companies', Number(companyId));
    // Searched within the company's own outlets, so an outlet of another company is not found. An
    // unknown company ends here as well, which is why company is certain after the check.
    const outlet = company && outletsOf(company).find(({ id }) => id === Number(storeId));
    if (!outlet) throw notFound('This outlet');
    const areas = new Map(records.list('table-groups').map(({ id, name }) => [id, String(name)]));
    const tables = records
      .list<Table & Row>('tables', { store: outlet.id })
      .filter(({ code }) => code)
      .map(table => {
        // A table without a group, or with one that is not listed, gets an empty area.
        const area = areas.get(Number(table.table_group_id)) ?? '';
        const shown = { name: table.name, code: String(table.code), area, active: isActive(table) };
        return { id: `table-${table.id}`, table: shown };
      });
    return {
      company: { id: company!.id, name: nameOf(company!) },
      outlet: { id: outlet.id, name: outlet.name, public_id: outlet.public_id },
      tables,
      logos: { company: logoOf(company!), outlet: logoOf(outlet) },
      warnings: isActive(outlet) ? [] : ['This outlet is inactive: its codes open no menu until it is active again.'],
    };
  };
  return newRoutes()
    .get(`${base}/companies`, () => {
      const data = records.list<Branded>('companies', { sort: 'brand_name' }).map(company => ({
        id: company.id,
        name: nameOf(company),
        outlets: outletsOf(company).map(store => ({ id: store.id, name: store.name, active: isActive(store) })),
      }));
      return { data };
    })
    .get(`${base}/targets`, c => {
      const { company_id, store_id } = queryOf(c);
      return { data: { ...chosen(company_id, store_id), outlet_target: { id: OUTLET_TARGET } } };
    })
    .post(`${base}/codes`, async c => {
      const { company_id, store_id, target_ids } = await bodyFields(c);
      const { company, outlet, tables, logos } = chosen(company_id, store_id);
      // Null stands for the outlet itself, which has no table. That keeps it apart from undefined,
      // the answer of the map for an unknown id.
      const byId = new Map<unknown, (typeof tables)[number]['table'] | null>([[OUTLET_TARGET, null]]);
      for (const { id, table } of tables) byId.set(id, table);
      const data: Target[] = [];
      // Anything but an array counts as no targets. One unknown id refuses the whole request, and
      // a repeated id gets its code each time.
      for (const id of Array.isArray(target_ids) ? target_ids : []) {
        const table = byId.get(id);
        if (table === undefined) throw notFound('This table');
        // Takes the origin from the request, so the codes lead to the host that was asked. Outlet
        // abc with table code "T 1" gives /menu/abc?table=T+1.
        const url = new URL(`/menu/${outlet.public_id}`, c.req.url);
        if (table) url.searchParams.set('table', table.code);
        data.push({ id, company, outlet, table, url: url.href, matrix: matrixOf(url.href), logos });
        // Some hundred codes take a second, in which others want their answers.
        await setImmediate();
      }
      return { data };
    });
}

/**
 * Cuts the one-module margin off all four sides, so 27 rows become 25. The modules are then laid
 * out row by row as 0 and 1: the one in row r and column c is at r * size + c.
 */
function matrixOf(address: string): { size: number; data: number[] } {
  // It always comes with a margin, which the cards add by themselves.
  const rows = encodeQR(address, 'raw', { ecc: 'high', border: 1 })
    .slice(1, -1)
    .map(row => row.slice(1, -1));
  return { size: rows.length, data: rows.flat().map(Number) };
}

function nameOf({ brand_name, name }: Branded): string {
  return brand_name ?? String(name);
}

/**
 * The logo record wins over logo_url; a missing or empty address gives null, not an object without
 * a picture.
 */
function logoOf({ logo, logo_url }: Branded): { url: string } | null {
  const url = logo?.url ?? logo_url;
  return url ? { url } : null;
}
