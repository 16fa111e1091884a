import { html, type Markup, raw } from '../../../shared/page/html';
import { main } from './operations-context';

/** An amount as text; what is no number counts as nothing. */
export function moneyText(value: unknown): string {
  return main.idr(Number(value) || 0);
}

/** A button that does one of the click actions. `marks` are the attributes that the action reads. */
export function actionButton(action: string, text: string, marks?: Markup, className = ''): Markup {
  return html`<button type="button" class="button secondary ${className}" data-pos-operation="${action}" ${raw(marks)}>${main.tr(text)}</button>`;
}

export function post<Reply>(address: string, payload: object): Promise<Reply> {
  return main.api<Reply>(address, { method: 'POST', body: JSON.stringify(payload) });
}

interface OperationDialog {
  title: string;
  body: Markup;
  footer?: Markup;
  wide?: boolean;
}

/** The page's dialog. A button of the class "modal-cancel" in it closes it. */
export function showDialog({ title, ...dialog }: OperationDialog): void {
  main.modal({ title: main.tr(title), ...dialog });
  for (const button of document.querySelectorAll('#modal-root .modal-cancel'))
    button.addEventListener('click', () => main.closeModal());
}

export function tellFailure(failure: unknown): void {
  main.toast((failure as Error).message, 'error');
}

/** After a change everything is read anew. In the office nobody waits for the page below. */
export async function refreshAfterChange(): Promise<void> {
  main.beginCacheGeneration();
  if (main.state.route === 'pos') await main.renderPOS(true);
  else void main.renderOffice?.();
}
