/*
 * Asks a guest whether to sign in, sign up or go on without an account. The returnTo given to
 * identityChoice travels unchanged through the login and signup dialogs, so that the guest ends
 * where they began. This module and member-login import each other, which works because neither
 * calls the other while loading.
 */
import { html } from '../../shared/page/html';
import { closeModal, modal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { reviewCart, tellClosed } from '../parts';
import { companyName } from '../shop/shop-texts';
import { memberLogin } from './member-login';
import { memberSignup } from './member-signup';
import { onActions } from './sheet-actions';

/** Where a guest goes on after signing in. */
export type ReturnTarget = 'menu' | 'checkout' | 'success';

/** Asks how somebody wants to order. */
export function identityChoice(returnTo: ReturnTarget = 'menu'): void {
  modal(html`<div class="sheet-body identity-choice">
    <p class="eyebrow">Welcome to ${companyOfPage()}</p>
    <h2>How would you like to order?</h2>
    <p>Sign in to use your company membership, or continue without an account.</p>
    <button type="button" class="button primary large" data-member="sign-in">Member sign in</button>
    <button type="button" class="button large" data-member="guest">Continue as guest</button>
    <button type="button" class="link-button" data-member="sign-up">Create new membership</button>
    <small>Membership is separate for each company.</small>
  </div>`);
  onActions({
    'sign-in': () => memberLogin(returnTo),
    'sign-up': () => memberSignup(returnTo),
    // False means there was no order to return to, and tellClosed then runs.
    guest: () => continueAsGuest(returnTo) || tellClosed(),
  });
}

/** Goes back to the order, if there is one to go back to. */
export function continueAsGuest(returnTo: ReturnTarget): boolean {
  // The dialog closes in either case. The result is true only for 'checkout' with something in the
  // cart: 'menu' with three lines in the cart gives false.
  closeModal();
  const hasOrder = returnTo === 'checkout' && state.cart.length > 0;
  if (hasOrder) void reviewCart();
  return hasOrder;
}

/**
 * Empty until the menu has been read.
 */
export function companyOfPage(): string {
  return state.data ? companyName(state.data) : '';
}
