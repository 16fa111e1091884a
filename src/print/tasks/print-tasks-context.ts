/*
 * Gathers the state and the page functions that the print tasks screen works with, so that
 * `readServiceTasks` gets its requests and permissions as an argument. The type-only imports load
 * no module at run time.
 */
import type { closeModal, modal } from '../../shell/dialogs/dialogs';
import type { toast } from '../../shell/dialogs/notices';
import type { can } from '../../shell/permissions';
import type { api } from '../../shell/request/request';
import type { AppState } from '../../shell/state-fields';
import type { tr } from '../../shell/texts/language';
import type { dateTime } from '../../shell/texts/store-time';

/** What the main page lends to the print tasks screen. */
export interface PrintTasksContext {
  state: AppState;
  api: typeof api;
  toast: typeof toast;
  modal: typeof modal;
  closeModal: typeof closeModal;
  can: typeof can;
  tr: typeof tr;
  dateTime: typeof dateTime;
}
