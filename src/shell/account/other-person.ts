import { html } from '../../shared/page/html';
import { openLayer } from '../../shared/screen/layer';
import { startAnew } from '../../shared/screen/leaving';
import { androidPosHost } from '../android-host';
import { state } from '../state';
import { tr } from '../texts/language';
import { isOtherUser } from './remembered-user';

/**
 * The tabs of a browser share one sign-in. One that was left open would show the name and the rights of the person before,
 * and book under those of the next.
 */
export function watchForOtherPerson(onceTold = startAnew): void {
  if (androidPosHost()) return;
  let isTold = false;
  addEventListener('storage', event => {
    if (isTold || !state.boot || !isOtherUser(event, state.boot.user.id)) return;
    isTold = true;
    const title = tr('Somebody else has signed in');
    const layer = openLayer({
      host: document.body,
      className: 'question',
      content: html`<section class="modal" role="alertdialog" aria-modal="true" tabindex="-1" aria-label="${title}">
        <h2>${title}</h2>
        <p>${tr('This browser works for another employee now, so this page starts anew.')}</p>
        <footer><button type="button" class="button primary" autofocus>${tr('Continue')}</button></footer>
      </section>`,
      onClose: onceTold,
    });
    layer.root.querySelector('button')!.addEventListener('click', () => layer.close());
  });
}
