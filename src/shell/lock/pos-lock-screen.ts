/*
 * Draws the lock screen from the lock record, with the present session and outlet to fill its
 * gaps, and lays it over the page. Here the PIN field is wired for typing and for the pad; the
 * caller gets the screen back and adds what submitting and signing out do. An earlier screen isn't
 * taken away, so `showPosLock` calls `removePosLock` first.
 */
import { LockKeyhole } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { currentStore } from '../current-outlet';
import { cancelQuestions } from '../dialogs/dialogs';
import { $ } from '../dom';
import { state } from '../state';
import { tr } from '../texts/language';
import { bindPinPad, PIN_DIGITS, pinPad } from './pin-pad';
import { type PosLock, setPageLocked } from './pos-lock-record';

/** Covers the page with the lock screen, which is ready to type into. */
export function coverWithLock(lock: PosLock): HTMLElement {
  cancelQuestions();
  const screen = document.createElement('div');
  // `removePosLock`, `showPinError` and the listener for other tabs find the screen by this id.
  screen.id = 'pos-lock-screen';
  screen.className = 'pos-lock-screen';
  draw(screen, lockCard(lock));
  document.body.append(screen);
  setPageLocked(true);
  bindPinField(screen);
  return screen;
}

function lockCard(lock: PosLock): Markup {
  const store = currentStore();
  const name = lock.name || state.boot?.user.name;
  // The record holds an empty name when no outlet was known at locking, hence `||`: `??` would
  // keep the empty text.
  const outlet = lock.store_name || store?.name;
  // With `novalidate` the browser lets a short PIN through to `unlock`, which reports it in the
  // error line. The pattern and the label spell out four digits, so they must change together with
  // `PIN_DIGITS`.
  return html`<section class="pos-lock-card" role="dialog" aria-modal="true" aria-labelledby="pos-lock-title">
    <header class="pos-lock-person">
      <img src="${store?.logo_url || '/assets/logo.svg'}" alt="${store?.name || 'Kuvo POS'}" data-no-translate width="72" height="72">
      <p class="eyebrow">${raw(icon(LockKeyhole))}<span>${tr('Register locked')}</span></p>
      <h1 id="pos-lock-title">${tr('Welcome back,')} <span data-no-translate>${name}</span></h1>
      <p class="pos-lock-outlet"${raw(!!outlet && html` data-no-translate`)}>${outlet || tr('POS register')}</p>
    </header>
    <form id="pos-unlock-form" class="pos-unlock-form" novalidate>
      <label for="pos-unlock-pin">${tr('Enter your 4-digit PIN')}</label>
      <input id="pos-unlock-pin" type="password" inputmode="numeric" pattern="[0-9]{4}" maxlength="${PIN_DIGITS}" autocomplete="one-time-code" placeholder="••••" required aria-describedby="pos-unlock-error">
      <p id="pos-unlock-error" class="pos-unlock-error" role="alert"></p>
      <div class="pos-pin-pad">${raw(pinPad({ clear: tr('Clear'), back: tr('Backspace') }))}</div>
      <button type="submit" class="button primary">${tr('Unlock POS')}</button>
    </form>
    <button type="button" id="pos-lock-sign-out" class="button">${tr('Sign out and use another account')}</button>
  </section>`;
}

function bindPinField(screen: Element): void {
  const field = $<HTMLInputElement>('#pos-unlock-pin', screen)!;
  // Letters go before the cut: `1a2b34567` becomes `1234567`, then `1234`; cutting first would
  // leave `12`. Values set by script fire no event, so this doesn't call itself, and the message
  // stays when `unlock` empties the field.
  field.addEventListener('input', () => {
    field.value = field.value.replace(/\D/g, '').slice(0, PIN_DIGITS);
    showPinError('');
  });
  bindPinPad($('.pos-pin-pad', screen)!, field);
}

/** Says what is wrong; false when the register isn't locked. */
export function showPinError(message: string): boolean {
  const line = $('#pos-lock-screen #pos-unlock-error');
  if (line) line.textContent = message;
  return !!line;
}
