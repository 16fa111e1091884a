import { html, type Markup, raw } from './page/html';

/** Its read-only plan is being built: nothing has been imported yet. */
export function isPreparing({ status = '' }: { status?: string }): boolean {
  return ['previewing', 'inspecting', 'draft'].includes(status);
}

/** The old outlets stay in use meanwhile, so that their rows may change. */
export function isLive({ run_mode = '' }: { run_mode?: string }): boolean {
  return ['live_staging', 'live_resync'].includes(run_mode);
}

interface CountedRun {
  tables?: readonly { migration_mode?: string; selected_rows?: unknown }[] | null;
  source_row_count?: unknown;
  table_count?: unknown;
}

/** What there is to preserve: excluded tables stay behind. */
export function toPreserve({ tables, source_row_count, table_count }: CountedRun): { rows: number; tables: number } {
  const count = (value: unknown) => Math.max(0, Number(value) || 0);
  if (!tables?.length) return { rows: count(source_row_count), tables: count(table_count) };
  const preserved = tables.filter(({ migration_mode }) => migration_mode !== 'excluded');
  const rows = preserved.reduce((total, { selected_rows }) => total + count(selected_rows), 0);
  return { rows, tables: preserved.length };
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
