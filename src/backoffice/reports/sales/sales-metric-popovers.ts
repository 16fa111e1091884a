/**
 * Opens and closes the explanations within a host and keeps the open one inside the window.
 * Pointing or focusing shows one, pressing pins it, and leaving closes an unpinned one after a
 * short delay. All listeners of a mount share the same open popover, pin and timer, so opening one
 * first closes the other. Each listener is recorded for removal, and mounting a host again undoes
 * the earlier mount first.
 */
const [LEAVING_MS, MARGIN, GAP, WIDEST] = [180, 12, 10, 400];

const unbind = new WeakMap<Element, () => void>();

/** Makes the explanations in a host open, one at a time; those written into it later need it again. */
export function mount(host: Element | null | undefined): void {
  if (!host) return;
  unbind.get(host)?.();
  let open: { button: HTMLElement; popover: HTMLElement } | null = null;
  let isPinned = false;
  let timer = 0;
  const undo: (() => void)[] = [];
  // Removal must name the same handler and capture flag as adding, so both are noted together.
  const listen = (target: EventTarget, type: string, handler: (event: Event) => void, capture = false) => {
    target.addEventListener(type, handler, capture);
    undo.push(() => target.removeEventListener(type, handler, capture));
  };

  const close = () => {
    clearTimeout(timer);
    open?.button.setAttribute('aria-expanded', 'false');
    if (open) open.popover.hidden = true;
    open = null;
    isPinned = false;
  };
  // Closes instead when the button has left the page, since there is nothing left to stand beside.
  const placeOpen = () => {
    if (!open) return;
    if (open.button.isConnected) place(open.popover, open.button);
    else close();
  };
  const show = (button: HTMLElement) => {
    clearTimeout(timer);
    // Coming back within the delay lands here: the timer is already cancelled and the pin is left
    // as it was.
    if (open?.button === button) return;
    close();
    const popover = button.parentElement!.querySelector<HTMLElement>('[role="tooltip"]')!;
    open = { button, popover };
    popover.hidden = false;
    button.setAttribute('aria-expanded', 'true');
    placeOpen();
  };

  for (const wrapper of host.querySelectorAll('[data-metric-help]')) {
    const button = wrapper.querySelector('button')!;
    listen(wrapper, 'pointerenter', () => show(button));
    listen(wrapper, 'pointerleave', () => {
      clearTimeout(timer);
      if (!isPinned) timer = window.setTimeout(close, LEAVING_MS);
    });
    listen(button, 'focus', () => show(button));
    listen(button, 'blur', close);
    listen(button, 'click', event => {
      event.stopPropagation();
      if (open?.button === button && isPinned) return close();
      show(button);
      // Set after `show`, because that may call `close`, which clears the pin.
      isPinned = true;
    });
  }
  const isInside = ({ target }: Event, selector: string) => target instanceof Element && !!target.closest(selector);
  // Listens in the capture phase, so a press elsewhere counts even if a handler there stops the
  // event.
  listen(document, 'pointerdown', event => !isInside(event, '[data-metric-help]') && close(), true);
  listen(
    document,
    'keydown',
    event => {
      if (!open || (event as KeyboardEvent).key !== 'Escape') return;
      event.preventDefault();
      // Keeps the key from handlers further down, so one Escape closes the popover and nothing
      // behind it.
      event.stopPropagation();
      close();
    },
    true,
  );
  listen(window, 'resize', placeOpen);
  // Scroll events of inner elements do not bubble; capture catches them. Scrolling the explanation
  // itself moves nothing.
  listen(document, 'scroll', event => !isInside(event, '[role="tooltip"]') && placeOpen(), true);
  unbind.set(host, () => {
    close();
    for (const step of undo) step();
  });
}

/** Below its button if there is room, with their right edges in line. */
function place(popover: HTMLElement, button: HTMLElement): void {
  const width = document.documentElement.clientWidth || window.innerWidth;
  const height = window.innerHeight;
  const { style } = popover;
  // 400 px at most: a window 360 wide gives 336, one margin free on each side.
  const own = Math.min(WIDEST, width - 2 * MARGIN);
  const { top, bottom, right } = button.getBoundingClientRect();
  style.width = `${own}px`;
  style.maxHeight = `${Math.max(100, height - 2 * MARGIN)}px`;
  style.left = `${Math.max(MARGIN, Math.min(right - own, width - own - MARGIN))}px`;
  // Measured after the width is set, since the text wraps by it, and while the popover is visible;
  // hidden, it would have no height.
  const tall = popover.getBoundingClientRect().height;
  const below = bottom + GAP;
  // With a window 800 high, a button ending at 700 and 200 of text, 710 + 200 passes 788, so it
  // goes above.
  const wanted = below + tall <= height - MARGIN ? below : top - tall - GAP;
  style.top = `${Math.max(MARGIN, Math.min(wanted, height - tall - MARGIN))}px`;
}
