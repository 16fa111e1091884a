import type { closeModal, modal } from '../../shell/dialogs/dialogs';
import type { toast, withBackofficeLoading } from '../../shell/dialogs/notices';
import type { can } from '../../shell/permissions';
import type { api } from '../../shell/request/request';
import type { cachedPosRequest, resource } from '../../shell/request/request-cache';
import type { AppState } from '../../shell/state-fields';
import type { languageText, tr } from '../../shell/texts/language';
import type { idr, number, stockNumber } from '../../shell/texts/money-text';
import type { titleCase } from '../../shell/texts/name-text';
import type { dateTime, epochFromStoreDateTime, storeDateTimeInput } from '../../shell/texts/store-time';

/**
 * What a screen is handed by the page. Scripts of their own get theirs through `init`, `create` or `mount`;
 * each says what it needs: `Pick<Services, 'api' | 'tr'>`.
 */
export interface Services {
  state: AppState;

  api: typeof api;
  resource: typeof resource;
  cachedPosRequest: typeof cachedPosRequest;
  can: typeof can;

  modal: typeof modal;
  closeModal: typeof closeModal;
  toast: typeof toast;
  withBackofficeLoading: typeof withBackofficeLoading;
  /** Reads the page anew that is open. */
  showAnew: () => unknown;

  tr: typeof tr;
  languageText: typeof languageText;
  titleCase: typeof titleCase;
  idr: typeof idr;
  number: typeof number;
  stockNumber: typeof stockNumber;
  dateTime: typeof dateTime;
  storeDateTimeInput: typeof storeDateTimeInput;
  epochFromStoreDateTime: typeof epochFromStoreDateTime;
}

/** The page's language, which every part of a screen needs. */
export type Translate = Services['tr'];
