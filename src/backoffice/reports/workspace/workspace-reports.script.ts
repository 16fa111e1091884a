import { families } from './workspace-families';
import { render, supports } from './workspace-reports';

const workspaceReports = Object.freeze({ families, supports, render });
globalThis.NalvoWorkspaceReports = workspaceReports;

declare global {
  /* Several outlets at once, materials, and shifts. */
  var NalvoWorkspaceReports: typeof workspaceReports | undefined;
}
