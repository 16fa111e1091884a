import { copy, markup, mount, refresh, rowsMarkup, setRows } from './workspace-report-picker';

const workspacePicker = Object.freeze({ copy, markup, rowsMarkup, mount, refresh, setRows });
globalThis.NalvoWorkspacePicker = workspacePicker;

declare global {
  /* Outlets or employees to tick in the form of a report. */
  var NalvoWorkspacePicker: typeof workspacePicker | undefined;
}
