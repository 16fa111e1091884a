import { toBase64 } from '../../shared/base64';
import { downloadFile } from '../../shared/screen/csv';
import type { SendRequest } from './bridge-actions';
import { POSBridgeError } from './pos-bridge-error';

const LARGEST = 8 * 1024 * 1024;

/** What the app says of a file that it stored, or what a browser's download was started with. */
export type SavedFile = { saved?: boolean; bytes?: number } | { initiated: true; filename: string };

/** Stores a report as a file: through the app on the tablet, as a download in a browser. */
export async function saveFile(
  file: Blob | null | undefined,
  filename: string,
  request: SendRequest | undefined,
): Promise<SavedFile> {
  if (!file?.size) throw new POSBridgeError('EMPTY_EXPORT', 'The report is empty.');
  if (!request) {
    downloadFile(filename, file);
    return { initiated: true, filename };
  }
  if (file.size > LARGEST)
    throw new POSBridgeError(
      'EXPORT_TOO_LARGE',
      'The report exceeds the Android 8 MB limit. Choose a shorter reporting period.',
    );
  const payload = { filename, mimeType: file.type, base64: await base64Of(file) };
  const result: { saved?: boolean; bytes?: number } = await request('saveReportFile', payload, 300_000);
  if (result.saved !== true || result.bytes !== file.size)
    throw new POSBridgeError('EXPORT_SAVE_FAILED', 'Android did not confirm that the report was saved.');
  return result;
}

async function base64Of(file: Blob): Promise<string> {
  try {
    return toBase64(new Uint8Array(await file.arrayBuffer()));
  } catch {
    throw new POSBridgeError('EXPORT_READ_FAILED', 'Could not prepare the report.');
  }
}
