import { managesKeyboard } from './field-policy';
import { keyboardTexts } from './keyboard-texts';
import { openBuiltInForField } from './open-built-in';

/** What the button keeps clear of: web views before 105 can't ask for it in a style sheet. */
const PARTS = {
  dialog: '#modal-root .modal-foot',
  drawer: '#modal-root .drawer .modal-foot',
  payment: '#modal-root .checkout-reference-screen',
  item: '.product-editor-foot',
  dock: '.cashier-stage-with-compact-dock',
};

let button: HTMLButtonElement | undefined;
/** The field that the button would open the keyboard for. */
let field: Element | undefined;

/** Offers the built-in keyboard beside a field that the system's keyboard serves. */
export function updateFallback(focused: Element | null): void {
  if (button && focused === button) return;
  const isOffered = !document.hidden && managesKeyboard(focused) && !focused.closest('#login-form');
  field = isOffered ? focused : undefined;
  if (field) button ??= createButton();
  if (!button) return;
  button.hidden = !field;
  const parts = Object.entries(PARTS).filter(([, part]) => document.querySelector(part));
  button.dataset['clearOf'] = parts.map(([name]) => name).join(' ');
  const { keyboard } = keyboardTexts();
  if (field && button.textContent !== keyboard) button.textContent = keyboard;
}

/** Whether the button, or the field that it is for, is this element. */
export function belongsToFallback(element: Element): boolean {
  return element === field || element === button;
}

export function fallbackFieldIsGone(): boolean {
  return field?.isConnected === false;
}

function createButton(): HTMLButtonElement {
  const made = document.createElement('button');
  made.type = 'button';
  made.className = 'button pos-keyboard-fallback';
  made.setAttribute('data-pos-keyboard-fallback', '');
  made.setAttribute('data-no-translate', '');
  made.setAttribute('aria-controls', 'pos-html-keyboard');
  // The field keeps the focus.
  for (const press of ['pointerdown', 'mousedown']) made.addEventListener(press, event => event.preventDefault());
  made.addEventListener('click', () => {
    if (managesKeyboard(field)) openBuiltInForField(field, true);
  });
  document.body.append(made);
  return made;
}
