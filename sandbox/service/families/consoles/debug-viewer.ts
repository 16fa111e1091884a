/*
 * Offers the schema, the rows of a table and free queries to accounts with one particular role.
 * The check runs ahead of the routes under /api/debug/, and the schema and paging come from the
 * same helpers as the operators' console, reshaped here for this viewer.
 */
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { rowsAsked, schemaReply } from './database';

const MOST_ROWS = 500;

/** The system owner's window onto the same data, from their own session and without any way to write. */
export const debugViewer: Family = service =>
  newRoutes()
    .use('/api/debug/*', async (c, next) => {
      if (c.var.account.user.role !== 'admin_it_provider')
        throw new ServiceError(403, 'FORBIDDEN', 'Only the owner of the system may look into the database.');
      await next();
    })
    .get('/api/debug/schema', async () => {
      const schema = await schemaReply(service);
      // Gives one relation for each foreign key entry, so two tables can be linked more than once.
      const relations = schema.tables.flatMap(({ name, foreign_keys }) =>
        foreign_keys.map(({ table }) => ({ from_table: name, to_table: table })),
      );
      // The tables have to come after the spread, as they replace those of the schema. There pk is
      // a number, above 0 for a column of the primary key; here it becomes true or false.
      const data = {
        ...schema,
        relations,
        relation_count: relations.length,
        environment: 'sandbox',
        generated_time: service.now(),
        tables: schema.tables.map(table => ({
          ...table,
          columns: table.columns.map(column => ({ ...column, pk: column.pk > 0 })),
        })),
      };
      return { data };
    })
    .get('/api/debug/tables/:table/rows', async c => ({
      data: await service.database().rows(c.req.param('table'), rowsAsked(queryOf(c))),
    }))
    .post('/api/debug/query', async c => {
      const { sql } = await bodyFields(c);
      const started = performance.now();
      const { columns, rows, truncated } = await service
        .database()
        .query({ sql: String(sql ?? ''), parameters: [] }, MOST_ROWS);
      // Rounds to a tenth of a millisecond: 12.34 becomes 12.3.
      const duration_ms = Math.round((performance.now() - started) * 10) / 10;
      return { data: { columns, rows, row_count: rows.length, duration_ms, truncated } };
    });
