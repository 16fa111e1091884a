import { after, before } from 'node:test';
import { Window } from 'happy-dom';

const SHARED = [
  'window',
  'document',
  'navigator',
  'location',
  'history',
  'localStorage',
  'sessionStorage',
  'customElements',
  'Element',
  'HTMLElement',
  'HTMLInputElement',
  'HTMLSelectElement',
  'HTMLTextAreaElement',
  'HTMLFormElement',
  'HTMLImageElement',
  'HTMLButtonElement',
  'HTMLDetailsElement',
  'HTMLDialogElement',
  'Node',
  'Text',
  'NodeFilter',
  'Event',
  'CustomEvent',
  'MouseEvent',
  'PointerEvent',
  'KeyboardEvent',
  'InputEvent',
  'StorageEvent',
  'FormData',
  'MutationObserver',
  'getComputedStyle',
  'requestAnimationFrame',
  'cancelAnimationFrame',
  'innerWidth',
  'innerHeight',
  'matchMedia',
  'DOMParser',
] as const;

/** Gives the tests of the surrounding `describe` a page of their own, with the given body. */
export function usePage(body = ''): void {
  const kept = new Map<string, PropertyDescriptor | undefined>();
  let page: Window;
  let releaseTimers: () => void;
  before(() => {
    releaseTimers = followTimers();
    page = new Window({ url: 'http://localhost/app' });
    page.document.body.innerHTML = body;
    for (const name of SHARED) {
      kept.set(name, Object.getOwnPropertyDescriptor(globalThis, name));
      const value: unknown = name === 'window' ? globalThis : page[name as keyof Window];
      const bound = typeof value === 'function' && /^[a-z]/.test(name) ? value.bind(page) : value;
      Object.defineProperty(globalThis, name, { value: bound, configurable: true, writable: true });
    }
    for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const) {
      kept.set(name, Object.getOwnPropertyDescriptor(globalThis, name));
      Object.defineProperty(globalThis, name, { value: page[name].bind(page), configurable: true, writable: true });
    }
  });
  after(async () => {
    releaseTimers();
    for (const [name, descriptor] of kept) {
      if (descriptor) Object.defineProperty(globalThis, name, descriptor);
      else Reflect.deleteProperty(globalThis, name);
    }
    // The app and the second screen go with it, or the next page would think that it has them too.
    for (const name of ['POSBridge', '__KuvoCustomerDisplay']) Reflect.deleteProperty(globalThis, name);
    await page.happyDOM.close();
  });
}

/** What this returns ends the timers that began meanwhile: they would hold up the process, and find the page gone. */
function followTimers(): () => void {
  const own = { setTimeout, setInterval };
  const begun: NodeJS.Timeout[] = [];
  for (const name of ['setTimeout', 'setInterval'] as const)
    globalThis[name] = ((...given: Parameters<typeof setTimeout>) => {
      const timer = own[name](...given);
      begun.push(timer);
      return timer;
    }) as never;
  return () => {
    Object.assign(globalThis, own);
    for (const timer of begun) clearTimeout(timer);
  };
}
