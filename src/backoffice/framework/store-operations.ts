import { downloadFile } from '../../shared/screen/csv';
import type { Services } from '../../shared/screen/services';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { route } from '../../shell/navigation/router';
import { beginCacheGeneration, resource } from '../../shell/request/request-cache';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import type { TableFilters } from '../../shell/state-fields';
import { language, tr } from '../../shell/texts/language';
import { framework, settings } from '../../subsystems';

/** What the page of tables and areas is handed. */
export interface TablesPage extends Services {
  host: HTMLElement;
  /** For a dialog, before it reads. Others who open one may not know it. */
  noteOpening?: typeof noteOpening;
  storeId: number;
  /** The page's own to change. */
  filters: TableFilters;
  copy: typeof settings.copyStoreQrUrl;
  /** The menu that an area's guests may order from. */
  openAdvancedArea: (id: number) => Promise<void>;
  onSaved: () => void;
  /** Saves the workbook that the service makes at this address. */
  download: (address: string) => Promise<void>;
}

/** The outlet's tables. */
export async function renderOperations(force = false): Promise<unknown> {
  state.activeTab['operations'] = 'tables';
  const page = tableManagementContext();
  const read: typeof resource = (name, _force, ...more) => resource(name, force, ...more);
  return globalThis.NalvoTableManagement?.mount({ ...page, resource: read });
}

export function tableManagementContext(): TablesPage {
  return {
    ...services,
    host: $('#main-content')!,
    noteOpening,
    storeId: Number(state.storeId),
    filters: filtersOfOutlet(),
    copy: settings.copyStoreQrUrl,
    openAdvancedArea: id => framework.openResourceModal('table-groups', id, 'advanced'),
    onSaved() {
      beginCacheGeneration();
      void route(true);
    },
    download: downloadTables,
  };
}

function filtersOfOutlet(): TableFilters {
  const kept = state.operationsTableFilters;
  if (kept?.storeId === state.storeId) return kept;
  state.operationsTableFilters = { storeId: state.storeId, group: '', query: '', type: '' };
  return state.operationsTableFilters;
}

/** A refusal comes as JSON, the workbook as it is: neither is for `api`. */
async function downloadTables(address: string): Promise<void> {
  const reply = await fetch(address, { credentials: 'same-origin', headers: { 'Accept-Language': language() } });
  if (!reply.ok) {
    const { error } = await reply.json().catch(() => ({}));
    throw new Error(error?.message || tr('Export failed.'));
  }
  downloadFile('kuvo-pos-tables.xlsx', await reply.blob());
}
