import type { Services } from '../shared/screen/services';
import { closeModal, modal } from './dialogs/dialogs';
import { toast, withBackofficeLoading } from './dialogs/notices';
import { can } from './permissions';
import { api } from './request/request';
import { cachedPosRequest, resource } from './request/request-cache';
import { showAnew } from './request/save';
import { state } from './state';
import { languageText, tr } from './texts/language';
import { idr, number, stockNumber } from './texts/money-text';
import { titleCase } from './texts/name-text';
import { dateTime, epochFromStoreDateTime, storeDateTimeInput } from './texts/store-time';

/** What the main page hands to its screens and to the scripts beside it. */
export const services: Services = {
  state,
  api,
  resource,
  cachedPosRequest,
  can,
  modal,
  closeModal,
  toast,
  withBackofficeLoading,
  showAnew,
  tr,
  languageText,
  titleCase,
  idr,
  number,
  stockNumber,
  dateTime,
  storeDateTimeInput,
  epochFromStoreDateTime,
};
