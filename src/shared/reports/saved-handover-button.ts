import { html, type Markup } from '../page/html';
import type { ReportRow, ReportTable } from './report-reply';

/** The number of a row opens the handover that was saved with it. */
export function savedHandoverButton(
  { rows, handover_details = [] }: ReportTable,
  row: ReportRow,
  position: number,
  label: (english: string) => string,
): Markup | false {
  const id = handover_details[rows.indexOf(row)];
  if (!id) return false;
  const name = label('View saved handover');
  return html`<button type="button" class="row-button" data-saved-handover="${id}" aria-label="${name}" title="${name}">${position}</button>`;
}

/** Opens it in a dialog, and tells when that fails. */
export function openSavedHandovers(root: HTMLElement, tell: (message: string) => void): void {
  root.addEventListener('click', event => {
    const id = (event.target as Element).closest<HTMLElement>('[data-saved-handover]')?.dataset['savedHandover'];
    if (id) globalThis.NalvoSavedHandover?.open(id).catch((error: Error) => tell(error.message));
  });
}
