/*
 * Puts the inbox's `mount` and `refresh` and the settings dialog on `globalThis`, for scripts that
 * don't import them.
 */
import { openApprovalSettings } from './approval-settings';
import { mount, refresh } from './qr-approvals';

const qrApprovals = { mount, refresh };
globalThis.NalvoQrApprovals = qrApprovals;
globalThis.NalvoApprovalSettings = openApprovalSettings;

declare global {
  var NalvoQrApprovals: typeof qrApprovals | undefined;
  var NalvoApprovalSettings: typeof openApprovalSettings | undefined;
}
