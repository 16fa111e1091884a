/*
 * Asks for an email address and has a sign-in code sent to it, then opens the dialog for the code.
 * sendCode takes the mode as an argument and sends it along with the typed fields; memberCode
 * receives it too, and needs it to know where Back leads and whether a card was chosen.
 */
import { html, raw } from '../../shared/page/html';
import type { GuestSent } from '../../shared/requests/service/guests';
import { MAIL_MS } from '../../shared/requests/time-limit';
import { textField } from '../../shared/screen/fields';
import { modal } from '../frame/menu-dialog';
import { request } from '../frame/menu-request';
import { storePath } from '../frame/visit';
import { withButtonOff } from './busy-button';
import { companyOfPage, continueAsGuest, type ReturnTarget } from './identity-choice';
import { memberCode } from './member-code';
import { onActions, onSubmit } from './sheet-actions';

export function memberLogin(returnTo: ReturnTarget = 'menu'): void {
  const email = { name: 'email', label: 'Email address', required: true };
  modal(html`<form class="sheet-body">
    <p class="eyebrow">${companyOfPage()} membership</p>
    <h2>Member sign in</h2>
    <p>We will email you a six-digit code.</p>
    ${raw(textField({ ...email, more: html`autocomplete="email" inputmode="email" autofocus` }, 'email'))}
    <div class="sheet-foot two-buttons">
      <button type="button" class="button" data-member="guest">Continue as guest</button>
      <button class="button primary">Send sign-in code</button>
    </div>
  </form>`);
  // The result is ignored: without an order to return to, the dialog just closes.
  onActions({ guest: () => continueAsGuest(returnTo) });
  onSubmit((form, button) => sendCode(form, button, { returnTo, mode: 'login' }, formTexts(form)));
}

type CodeRequest = GuestSent<'POST /members/request-code'>;
export type TypedMember = Omit<CodeRequest, 'mode'>;

/**
 * Gives one text per field name; where a name occurs twice, the last value stays. Nothing is
 * checked here, so the type is only as good as the fields of the form.
 */
export function formTexts(form: HTMLFormElement): TypedMember & { card_type_id?: string } {
  return Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)])) as TypedMember;
}

/** Asks for a code, and for its six digits as soon as it is on its way. */
export function sendCode(
  form: HTMLFormElement,
  button: HTMLButtonElement,
  { returnTo, mode }: { returnTo: ReturnTarget; mode: 'login' | 'signup' },
  typed: TypedMember,
): Promise<void> {
  return withButtonOff(button, async () => {
    // mode comes after the typed fields, so a form field of that name couldn't change it.
    const body = JSON.stringify({ ...typed, mode } satisfies CodeRequest);
    // Sending mail has a time limit of its own. If the request fails, withButtonOff reports it and
    // the form stays open with what was typed.
    await request(storePath('/members/request-code'), { method: 'POST', body, timeoutMs: MAIL_MS });
    // Whoever closed the dialog meanwhile is still a guest.
    if (form.isConnected) memberCode(typed.email, returnTo, mode);
  });
}
