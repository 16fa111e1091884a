/*
 * Turns the content of an opened package into a run and describes what that brings. Packages are
 * followed by the root run of their lineage: the stored record tells which run the last package
 * became, which run it came from and how many rows it had. From this follows whether an existing
 * run is reused or a new one planned, and how the new figures compare with the earlier ones.
 */
import type { TransferImport } from '../../../../../src/shared/requests/service/migration/transfer';
import type { Service } from '../../../service';
import { RunBook } from '../runs/run-book';
import { rowsIn } from '../runs/run-work';
import { companiesOf, selectedTables, shopsOf } from '../runs/source-tables';
import type { PackageContent } from './package-file';

const KIND = 'transfer-import';

/** What the last package of a lineage became. */
interface Installed {
  public_id: string;
  /** The run that it was made of. */
  source: string;
  rows: number;
}

/** Makes a run of a package; the same package again leads to the run that is there. */
export function installPackage(service: Service, content: PackageContent): TransferImport {
  const runs = new RunBook(service);
  const { scope, count_time, root_public_id, run_public_id: source } = content;
  const { rows, images } = figuresOf(content);
  const known = service.values.get<Installed>(KIND, root_public_id);
  // A cancelled or removed run no longer counts, so its package is planned anew and compared with
  // nothing.
  const earlier = known && runs.list().find(run => run.public_id === known.public_id && run.status !== 'cancelled');
  // A package of the same source run leads back to its run; one of a later run in the lineage gets
  // a new run but is still compared with the earlier one.
  const isSame = earlier && known?.source === source;
  const { public_id } = isSame ? earlier : runs.plan(scope, { offline_transfer: { count_time } });
  service.values.set(KIND, root_public_id, { public_id, source, rows } satisfies Installed);
  // `known` was read before the record was replaced, so it still has the old count. After 100
  // rows, a package of 130 shows 30 new and 100 unchanged; one of 80 shows 80 unchanged and 20
  // missing.
  const before = earlier ? known!.rows : 0;
  const { blockers = [] } = runs.read(runs.find(public_id)).summary?.cutover_readiness ?? {};
  return {
    public_id,
    rows,
    images,
    companies: companiesOf(scope).map(({ name }) => ({ name })),
    outlets: shopsOf(scope).map(({ id, name }) => ({ id, name })),
    purpose: blockers.length ? 'data_transfer' : 'ready',
    readiness: { incomplete_groups: blockers.map(({ domain = '' }) => domain) },
    database_comparison: {
      matched_existing_database: !!earlier,
      new_records: Math.max(0, rows - before),
      changed_records: 0,
      unchanged_records: Math.min(rows, before),
      missing_from_package: Math.max(0, before - rows),
    },
  };
}

/** What a package holds. */
export function figuresOf({ scope, count_time }: PackageContent): { rows: number; images: number } {
  // Counted as of `count_time`, not now, so that a package has the same figures where it is made
  // and where it is installed.
  const tables = selectedTables(scope, count_time).filter(({ migration_mode }) => migration_mode !== 'excluded');
  return { rows: rowsIn(tables), images: rowsIn(tables.filter(({ source_table }) => source_table === 'item_image')) };
}
