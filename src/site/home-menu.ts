/*
 * Opens and closes the navigation of the header. The class "open" on the navigation is the state,
 * and setMenu changes it together with the body's class and the button's label, so they stay in
 * step.
 */
import { homeText } from './home-language';

/** Wider than this, the header has room for all of it. */
const COLLAPSED = 1040;

const menuButton = () => document.querySelector<HTMLElement>('#menu-toggle')!;
const navigation = () => document.querySelector<HTMLElement>('#primary-nav')!;

export function bindMenu(): void {
  menuButton().addEventListener('click', () => setMenu(!navigation().classList.contains('open')));
  navigation().addEventListener('click', event => {
    if ((event.target as Element).closest('a')) closeMenu();
  });
  document.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return;
    // Asked before closing, since closing removes the class. Escape pressed elsewhere leaves the
    // focus where it is.
    const hadFocus = navigation().classList.contains('open') && navigation().contains(document.activeElement);
    closeMenu();
    if (hadFocus) menuButton().focus();
  });
  addEventListener('resize', () => {
    if (innerWidth > COLLAPSED) closeMenu();
  });
}

function closeMenu(): void {
  setMenu(false);
}

function setMenu(isOpen: boolean): void {
  navigation().classList.toggle('open', isOpen);
  document.body.classList.toggle('menu-open', isOpen);
  menuButton().setAttribute('aria-expanded', String(isOpen));
  const key = isOpen ? 'menu.close' : 'menu.open';
  // The key changes along with the label, so that a later change of language translates the label
  // for the menu's present state.
  menuButton().setAttribute('data-i18n-aria-label', key);
  menuButton().setAttribute('aria-label', homeText(key) ?? '');
}
