/*
 * Takes menus over from Excel workbooks in two steps. The preview reads the sheets, writes their
 * rows on trial, undoes that and keeps the result as a job; the commit writes the kept cells
 * again, this time for good. In between, the errors can be fetched as a workbook or the job given
 * up. The same routes are built twice, once for a single menu named in the address and once for
 * all of them, and importersOf tells the two apart.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import readWorkbook from 'read-excel-file/node';
import writeWorkbook from 'write-excel-file/node';
import { requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import { workbookFile } from '../../rows/workbook';
import { type Family, newRoutes, type RequestContext, type Routes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { type FilledSheet, type ImportOutcome, writeRows } from './import-rows';
import { type ImportSheet, importSheets } from './import-sheets';

/** A checked workbook, until it is committed or given up. */
interface Job {
  /**
   * Commit writes to this outlet, which was checked at the preview, and takes none from its own
   * request.
   */
  store: number;
  user: number;
  time: number;
  /**
   * The raw cells are kept, so the commit needs no second upload and works on what was checked.
   */
  sheets: { importer: string; cells: unknown[][] }[];
  /**
   * An empty list is what allows the commit.
   */
  errors: ImportOutcome['errors'];
}

type Call = Context<RequestContext>;

const JOBS = 'import-jobs';
const LASTS = 60 * 60 * 1000;
const MOST_BYTES = 100 * 1024 * 1024;
/**
 * Shortens only the list in the reply: of 250 errors it shows 100 with an error_count of 250,
 * while the job and its workbook hold them all.
 */
const LISTED = 100;

/** Menus from workbooks: checked as a whole first, then taken over as a whole. */
export const catalogImport: Family = service =>
  newRoutes()
    .route('/', importerAt(service, '/api/menu-import/:resource'))
    .route('/', importerAt(service, '/api/migration'));

/** That of one menu, or the one that brings in all of them. */
function importerAt(service: Service, base: '/api/menu-import/:resource' | '/api/migration'): Routes {
  const { records, values, now } = service;
  const jobOf = (c: Call): Job => {
    const job = values.get<Job>(JOBS, c.req.param('id')!);
    // A job of another person is answered like one that does not exist.
    if (!job || job.user !== c.var.account.user.id) throw notFound('This import');
    // A job exactly one hour old still passes.
    if (now() - job.time > LASTS)
      throw new ServiceError(410, 'IMPORT_EXPIRED', 'This check is too old. Validate again.');
    return job;
  };
  return newRoutes()
    .get(`${base}/spec`, c => {
      const sheets = importersOf(c).map(importer => {
        const { name, description } = importSheets[importer]!;
        return { name, description, allowed: mayImport(c.var.account, importSheets[importer]!) };
      });
      return { data: { import_resource: c.req.param('resource') ?? '', sheets } };
    })
    .get(`${base}/template`, async c => {
      const sheets = importersOf(c).map(importer => importSheets[importer]!);
      const file = await writeWorkbook(sheets.map(templateOf)).toBuffer();
      return new Response(new Uint8Array(file), {
        headers: {
          'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
          'Content-Disposition': `attachment; filename="kuvo-pos-${c.req.param('resource') ?? 'setup'}-template.xlsx"`,
        },
      });
    })
    .post(`${base}/preview`, async c => {
      const { account } = c.var;
      const importers = importersOf(c);
      // Rights for all importers are asked before the file is read. The importer for everything
      // therefore needs every one of them, even if the workbook has a single sheet.
      for (const importer of importers) requireImport(account, importSheets[importer]!);
      const { file, store_id } = await c.req.parseBody();
      const store = requireStore(account, store_id)!;
      const found = await sheetsIn(file);
      const id = randomUUID();
      // Failed checks are kept too, because the errors workbook is made from the job.
      const keep = (job: Pick<Job, 'sheets' | 'errors'>) =>
        values.set(JOBS, id, { store, user: account.user.id, time: now(), ...job } satisfies Job);

      // The sheets follow the order of the importers, not that of the workbook, and sheets that
      // are absent are skipped. Only a workbook with none of them is a mismatch.
      const sheets = importers.flatMap(importer => {
        const cells = found.get(importSheets[importer]!.name);
        return cells ? [{ importer, cells }] : [];
      });
      if (!sheets.length) {
        const workbook_mismatch = mismatch(importers, [...found.keys()]);
        const message = `The worksheet "${workbook_mismatch.expected_sheet}" is missing.`;
        const errors = [{ sheet: workbook_mismatch.found_sheets[0] ?? '', row: 1, message }];
        keep({ sheets, errors });
        return { data: { id, status: 'invalid', workbook_mismatch, errors, error_count: 1 } };
      }
      const { errors, ...preview } = dryRun(service, account, store, sheets);
      keep({ sheets, errors });
      if (errors.length) {
        const data = { id, status: 'invalid', errors: errors.slice(0, LISTED), error_count: errors.length };
        return { data };
      }
      const names = sheets.map(({ importer }) => importSheets[importer]!.name);
      return { data: { id, status: 'validated', preview: { ...preview, sheets: names } } };
    })
    .post(`${base}/:id/commit`, c => {
      const job = jobOf(c);
      if (job.errors.length) throw new ServiceError(409, 'NOT_VALIDATED', 'Correct this workbook first.');
      // The menu may have changed since the preview, so the rows are checked again while they are
      // written. Any error throws out of together, which takes back the rows already written.
      const data = records.together(() => {
        const { errors, ...done } = writeRows(
          service,
          { account: c.var.account, store: job.store },
          filled(job.sheets),
        );
        const [first] = errors;
        if (first)
          throw new ServiceError(
            409,
            'CATALOG_CHANGED',
            `${first.sheet}, row ${first.row}: ${first.message} Validate again.`,
          );
        // Reached only without errors, so a commit that fails here leaves the job in place, and
        // one that succeeds cannot be repeated.
        values.remove(JOBS, c.req.param('id')!);
        return done;
      });
      return { data };
    })
    .get(`${base}/:id/errors.xlsx`, c =>
      workbookFile(
        'kuvo-pos-import-errors.xlsx',
        { sheet: 'Worksheet', row: 'Row', column: 'Column', message: 'What is wrong' },
        jobOf(c).errors.map(issue => ({ ...issue })),
      ),
    )
    .delete(`${base}/:id`, c => {
      jobOf(c);
      values.remove(JOBS, c.req.param('id')!);
      return c.body(null, 204);
    });
}

function importersOf(c: Call): string[] {
  const resource = c.req.param('resource');
  if (resource === undefined) return Object.keys(importSheets);
  // Looks at own keys only; a plain lookup would also find inherited names such as "constructor".
  if (!Object.hasOwn(importSheets, resource)) throw notFound('This importer');
  return [resource];
}

function requireImport(account: Account, { right }: ImportSheet): void {
  for (const action of ['read', 'create', 'update'] as const) requireRight(account, right, action);
}

function mayImport(account: Account, sheet: ImportSheet): boolean {
  // Turns the refusal that requireImport throws into a plain answer, so the list of sheets can
  // show what is not allowed.
  try {
    requireImport(account, sheet);
    return true;
  } catch {
    return false;
  }
}

function templateOf({ name: sheet, columns }: ImportSheet) {
  const titles = Object.values(columns).map(({ title }) => title);
  return {
    sheet,
    data: [titles.map(value => ({ value, fontWeight: 'bold' as const }))],
    columns: titles.map(() => ({ width: 22 })),
    stickyRowsCount: 1,
  };
}

async function sheetsIn(file: unknown): Promise<Map<string, unknown[][]>> {
  const unreadable = new ServiceError(422, 'INVALID_WORKBOOK', 'This file is no Excel workbook (.xlsx).');
  if (!(file instanceof File)) throw unreadable;
  if (file.size > MOST_BYTES) throw new ServiceError(413, 'WORKBOOK_TOO_LARGE', 'This workbook is larger than 100 MB.');
  // Whatever the reader trips over is reported as the same unreadable file, with the error
  // prepared above.
  const sheets = await readWorkbook(Buffer.from(await file.arrayBuffer())).catch(() => {
    throw unreadable;
  });
  return new Map(sheets.map(({ sheet, data }) => [sheet, data]));
}

/** The file belongs to another menu's importer, if to any. */
function mismatch(importers: string[], found_sheets: string[]) {
  // Suggests the first importer whose sheet name occurs in the workbook, or an empty text if none
  // does.
  const suggested = Object.entries(importSheets).find(([, { name }]) => found_sheets.includes(name));
  return {
    suggested_resource: suggested?.[0] ?? '',
    expected_sheet: importSheets[importers[0]!]!.name,
    found_sheets,
  };
}

const filled = (sheets: Job['sheets']): FilledSheet[] =>
  sheets.map(({ importer, cells }) => ({ sheet: importSheets[importer]!, cells }));

/** Writes everything, sees what comes of it, and takes it back. */
function dryRun(service: Service, account: Account, store: number, sheets: Job['sheets']): ImportOutcome {
  // This one error object marks the intended way out. It is compared by identity below, so a real
  // failure during writing is passed on and not mistaken for the undo.
  const undo = new Error('undo');
  let outcome: ImportOutcome | undefined;
  try {
    service.records.together(() => {
      outcome = writeRows(service, { account, store }, filled(sheets));
      throw undo;
    });
  } catch (failure) {
    if (failure !== undo) throw failure;
  }
  // The outcome was assigned before the throw, so it outlives the rows that were taken back.
  const { total_rows, errors } = outcome!;
  // At least one sheet is needed here; the preview has already answered when there was none. The
  // message for an empty import names row 2, the first below the headings, and joins the errors so
  // that the job cannot be committed.
  const [{ sheet }] = filled(sheets) as [FilledSheet];
  if (!total_rows && !errors.length)
    errors.push({ sheet: sheet.name, row: 2, message: 'There is nothing below the headings.' });
  return outcome!;
}
