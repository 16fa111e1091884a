import { fetchFile } from '../../../shared/reports/report-file';
import { downloadFile } from '../../../shared/screen/csv';
import { t } from './report-document-texts';

const RETRY_MS = 350;

interface Failure extends Error {
  status?: number;
}

/** A network that was gone for a moment gets a second chance, while somebody still waits. */
export async function readPatiently<Reply>(read: () => Promise<Reply>, isWanted = () => true): Promise<Reply> {
  try {
    return await read();
  } catch (failure) {
    if (!isTransient(failure as Failure) || !isWanted()) throw failure;
    await new Promise(done => setTimeout(done, RETRY_MS));
    if (!isWanted()) throw failure;
    return read();
  }
}

function isTransient({ status, name, message }: Failure): boolean {
  if (status !== undefined) return false;
  return name === 'NetworkError' || /failed to fetch|network|connection|load failed/i.test(message);
}

export function failureText(failure: unknown): string {
  return isTransient(failure as Failure) ? t('Check your connection and try again.') : (failure as Failure).message;
}

/** Saves a document as a PDF file. What goes wrong is told in the line beside the button. */
export async function downloadPdf(address: string, button: HTMLButtonElement, errorLine: HTMLElement): Promise<void> {
  const text = button.textContent;
  button.disabled = true;
  button.textContent = t('Preparing PDF…');
  errorLine.textContent = '';
  try {
    const refusal = t('Unable to download PDF.');
    const { file, name = 'kuvo-pos-report.pdf' } = await readPatiently(() => fetchFile(address, refusal));
    downloadFile(name, file);
  } catch (failure) {
    errorLine.textContent = failureText(failure) || t('Unable to download PDF.');
  } finally {
    button.disabled = false;
    button.textContent = text;
  }
}
