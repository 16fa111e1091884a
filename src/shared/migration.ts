import { html, type Markup, raw } from './page/html';

/** Its read-only plan is being built: nothing has been imported yet. */
export function isPreparing({ status = '' }: { status?: string }): boolean {
  return ['previewing', 'inspecting', 'draft'].includes(status);
}

/** The old outlets stay in use meanwhile, so that their rows may change. */
export function isLive({ run_mode = '' }: { run_mode?: string }): boolean {
  return ['live_staging', 'live_resync'].includes(run_mode);
}

interface Sized {
  tables?: readonly { migration_mode: string; selected_rows: number | null }[];
  source_row_count?: number | null;
  table_count?: number | null;
}

/** What there is to preserve of a run: excluded tables stay behind. */
export function toPreserve({ tables, source_row_count, table_count }: Sized): { rows: number; tables: number } {
  if (!tables?.length) return { rows: source_row_count ?? 0, tables: table_count ?? 0 };
  const preserved = tables.filter(({ migration_mode }) => migration_mode !== 'excluded');
  return { rows: preserved.reduce((sum, table) => sum + (table.selected_rows ?? 0), 0), tables: preserved.length };
}

/** How a capture stands that is made on this PC alone, by its status. */
export const DOWNLOADS: Record<string, string | undefined> = {
  running: 'Downloading',
  queued: 'Download queued',
  paused: 'Download paused',
  failed: 'Download failed',
};

interface OldCompany {
  id: string | number;
  enterprise_name?: string;
  enterprise_code?: string;
}

/** By name, code or id. */
export function foundCompanies<Company extends OldCompany>(companies: readonly Company[], search: string): Company[] {
  const query = search.trim().toLowerCase();
  return companies.filter(({ id, enterprise_name, enterprise_code }) =>
    [enterprise_name, enterprise_code, id].some(text =>
      String(text ?? '')
        .toLowerCase()
        .includes(query),
    ),
  );
}

/** A company or an outlet of the earlier system, to be taken or left. */
export function tickRow(
  id: string | number,
  name: string | undefined,
  code: string | undefined,
  chosen: ReadonlySet<string>,
): Markup {
  return html`<label class="tick-row" data-key="${id}"><input type="checkbox" value="${id}"${raw(
    chosen.has(String(id)) && html` checked`,
  )}><b>${name || id}</b><small>${code || id}</small></label>`;
}

export function choose(chosen: Set<string>, id: string, isChosen: boolean): void {
  if (isChosen) chosen.add(id);
  else chosen.delete(id);
}
