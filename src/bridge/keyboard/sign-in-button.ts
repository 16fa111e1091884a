/*
 * Wires the sign-in form's own button to open the built-in keyboard for the eligible field last
 * focused there, beginning with the email field. The button loses its "hidden" class only after
 * its listeners are set. Without the form or the button nothing happens.
 */
import { isEligibleField } from './field-policy';
import { keyboardTexts } from './keyboard-texts';
import { openBuiltInForField } from './open-built-in';

/** The sign-in form offers the keyboard itself: there, no other part of the page can. */
export function installSignInButton(): void {
  const form = document.getElementById('login-form');
  const button = form?.querySelector('[data-auth-html-keyboard]');
  if (!form || !button) return;
  let field = form.querySelector<Element>('input[name="email"]');
  const label = () => {
    button.textContent = keyboardTexts(globalThis.VezERIR18a?.lang ?? document.documentElement.lang).keyboard;
  };
  label();
  addEventListener('zavpos-language-change', label);
  new MutationObserver(label).observe(document.documentElement, { attributeFilter: ['lang'] });

  form.addEventListener('focusin', ({ target }) => {
    if (isEligibleField(target as Element)) field = target as Element;
  });
  // The field keeps the focus.
  for (const press of ['pointerdown', 'mousedown']) button.addEventListener(press, event => event.preventDefault());
  // The choice is remembered only if the field has really become the keyboard's active one.
  button.addEventListener('click', () => openBuiltInForField(field, true));
  button.classList.remove('hidden');
}
