/*
 * Gives each table a lasting code, turns it into a menu link with a QR picture, and exports the
 * tables as a workbook. giveTableCode runs on a written table and stores the code; the QR request
 * later reads it together with the outlet's public_id to build the link.
 */
import { filtered, typeOf, types } from '../../../../src/backoffice/settings/tables/table-types';
import type { Table } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { qrPicture } from '../../qr-picture';
import { queryOf } from '../../request-body';
import type { KeptRow, Write } from '../../rows/collections';
import { workbookFile } from '../../rows/workbook';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';
import { linkChecks } from '../settings/branding';

/** The codes with which guests order from a table, and the list of all tables. */
export const tableCodes: Family = ({ records }) =>
  newRoutes()
    .get('/api/tables/:id{\\d+}/qr', c => {
      const table = records.get<Table & Row>('tables', Number(c.req.param('id')));
      // A table that doesn't exist and one without an outlet for this account get the same answer.
      const store = table && requireStore(c.var.account, table.store_id);
      if (!store) throw notFound('This table');
      const { public_id } = records.get('stores', store)!;
      // The path starts with a slash, so it replaces that of the request and keeps only its host.
      // The code is encoded, since a character such as & would otherwise end the parameter.
      const url = new URL(`/menu/${public_id}?table=${encodeURIComponent(table.code ?? '')}`, c.req.url).href;
      return {
        data: { table: { name: table.name }, url, data_url: qrPicture(url), compatibility: linkChecks(url) },
      };
    })
    .get('/api/tables/export', c => {
      const { store_id, group = '', type = '', q: query = '' } = queryOf(c);
      const store = requireStore(c.var.account, store_id);
      const areas = new Map(records.list('table-groups').map(({ id, name }) => [id, name]));
      const rows = filtered(records.list<Table & Row>('tables', { ...(store && { store }) }), { group, type, query });
      const columns = {
        name: 'Table name',
        code: 'Code',
        type: 'Type',
        area: 'Area',
        capacity: 'Pax',
        active: 'Active',
      };
      // Keys and ids become readable text for the sheet. Each type that typeOf returns must have
      // an entry in types, or reading its label throws; a table without a known area gets an empty
      // cell.
      const shown = rows.map(row => ({
        ...row,
        type: types.find(({ key }) => key === typeOf(row))!.label,
        area: areas.get(Number(row.table_group_id)) ?? '',
      }));
      return workbookFile('kuvo-pos-tables.xlsx', columns, shown);
    });

/** A table's code is made once: it is printed and stands on the table. */
export function giveTableCode({ service: { records }, row }: Write<KeptRow<'tables'>>): void {
  // A deleted table needs no code, and an existing one is kept, as a new one would make printed
  // codes useless.
  if (!row || row.code) return;
  const { public_id } = records.get('stores', row.store_id!)!;
  const outlet = String(public_id).split('-').at(-1);
  // For a public_id ending in "-k3" and table 40 the code starts with "k3-14", because 40 is 14 in
  // base 36; up to four random characters follow.
  records.change('tables', row, { code: `${outlet}-${row.id.toString(36)}${Math.random().toString(36).slice(2, 6)}` });
}
