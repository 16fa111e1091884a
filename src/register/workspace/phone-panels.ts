import { isPhoneScreen } from '../../shared/page/phone-screen';

/** Phones show the register's panels one below the other; a button that names a panel brings it up. */
export function jumpToPanels(page: Document): void {
  page.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-phone-pos-target]');
    const target = button?.dataset['phonePosTarget'];
    if (!target || !isPhoneScreen(page)) return;
    const panel = page.querySelector<HTMLElement>(target);
    if (!panel) return;
    panel.scrollIntoView({ block: 'start' });
    // The ticket of an open bill can be longer than the window: "Pay" below it is what must be in view. A phone that is held
    // sideways has no room for both, and shows the ticket.
    const isUpright = innerHeight > innerWidth;
    if (panel.id === 'cart-panel' && isUpright)
      page.querySelector('.cashier-dock')?.scrollIntoView({ block: 'nearest' });
    panel.tabIndex = -1;
    panel.focus({ preventScroll: true });
  });
}
