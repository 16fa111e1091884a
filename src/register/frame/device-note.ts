import { html, type Markup } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';

/** Stands over figures that the service had no part in; nothing over all others. */
export function deviceNote({ offline }: { offline?: boolean }): Markup | false {
  return (
    !!offline &&
    html`<p class="note warn" role="note">${tr('This is what this device knows. Work from elsewhere may be missing.')}</p>`
  );
}
