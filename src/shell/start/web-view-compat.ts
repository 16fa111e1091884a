/** Adds what older web views lack; what is there stays as it is. */
function supply(owner: object, methods: Record<string, unknown>): void {
  // `in` also finds inherited members. `defineProperty` leaves the additions non-enumerable, so
  // `for...in` over a list doesn't meet them.
  for (const [name, method] of Object.entries(methods))
    if (!(name in owner)) Object.defineProperty(owner, name, { value: method, configurable: true, writable: true });
}

function at(this: ArrayLike<unknown>, index: number): unknown {
  // A missing or NaN index counts as 0.
  const position = Math.trunc(index) || 0;
  // With three entries, -1 gives position 2; 5 and -5 both miss and give undefined.
  return this[position < 0 ? this.length + position : position];
}

function replaceAll(this: string, searched: string | RegExp, replacement: string): string {
  if (searched instanceof RegExp) {
    if (!searched.flags.includes('g')) throw new TypeError('replaceAll must be called with a global RegExp');
    return this.replace(searched, replacement);
  }
  // Special characters are escaped so that `.` matches only a dot. The replacement still goes
  // through `replace`, so `$&` keeps its meaning.
  return this.replace(new RegExp(String(searched).replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'g'), replacement);
}

type Test = (value: unknown, index: number, list: unknown[]) => unknown;

function findLastIndex(this: unknown[], test: Test): number {
  for (let index = this.length - 1; index >= 0; index--) if (test(this[index], index, this)) return index;
  return -1;
}

const LIST_METHODS = {
  at,
  findLastIndex,
  findLast(this: unknown[], test: Test): unknown {
    // Without a match this reads position -1, which is undefined on a list.
    return this[findLastIndex.call(this, test)];
  },
  toReversed(this: unknown[]): unknown[] {
    // Reversing happens in place, so it is done on a copy.
    return [...this].reverse();
  },
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number): unknown[] {
    return [...this].sort(compare);
  },
};

const SIGNAL_METHODS = {
  throwIfAborted(this: AbortSignal): void {
    // A view without `throwIfAborted` may lack `reason` too, hence the fallback.
    if (this.aborted) throw this.reason ?? new DOMException(undefined, 'AbortError');
  },
};

const CANVAS_METHODS = {
  roundRect(this: CanvasRenderingContext2D, x: number, y: number, width: number, height: number, radius: number): void {
    const [right, bottom] = [x + width, y + height];
    // Starts after the top left corner and goes clockwise. Each `arcTo` also draws the straight
    // edge leading to its corner: at 0, 0 with width 100, height 40 and radius 8, the path starts
    // at 8, 0 and first rounds the corner at 100, 0.
    this.moveTo(x + radius, y);
    this.arcTo(right, y, right, bottom, radius);
    this.arcTo(right, bottom, x, bottom, radius);
    this.arcTo(x, bottom, x, y, radius);
    this.arcTo(x, y, right, y, radius);
    this.closePath();
  },
};

/** As a press on its button, which may be missing. */
function requestSubmit(this: HTMLFormElement): void {
  const event = new Event('submit', { bubbles: true, cancelable: true });
  // `submit()` neither validates nor fires the event, so both come first; a cancelled event makes
  // `dispatchEvent` false and ends it there.
  if ((this.noValidate || this.reportValidity()) && this.dispatchEvent(event)) this.submit();
}

/** The register runs in web views from Chrome 84 on; the build lowers syntax, this supplies the library. */
export function supplyMissingFeatures(): void {
  supply(String.prototype, { at, replaceAll });
  supply(Array.prototype, LIST_METHODS);
  // The prototype that all typed arrays share, so one addition serves every kind.
  supply(Object.getPrototypeOf(Uint8Array.prototype) as object, { at });
  supply(AbortSignal.prototype, SIGNAL_METHODS);
  // Without a canvas class the method lands on a throwaway object.
  supply(globalThis.CanvasRenderingContext2D?.prototype ?? {}, CANVAS_METHODS);
  supply(Object, { hasOwn: (record: object, key: PropertyKey) => !!Object.getOwnPropertyDescriptor(record, key) });
  supply(Element.prototype, {
    replaceChildren(this: Element, ...nodes: (Node | string)[]): void {
      this.textContent = '';
      this.append(...nodes);
    },
  });
  // Safari has it from 16 on.
  supply(HTMLFormElement.prototype, { requestSubmit });
  if (!('inert' in HTMLElement.prototype)) supplyInert();
  supplySignals();
}

/**
 * Tells support by whether `addEventListener` reads the `signal` option. The null listener means
 * that nothing is registered.
 */
function knowsSignals(): boolean {
  let isAsked = false;
  const options = {
    get signal() {
      isAsked = true;
      return undefined;
    },
  };
  new EventTarget().addEventListener('abort', null, options as AddEventListenerOptions);
  return isAsked;
}

/** A listener that was added with a signal goes with it. */
export function supplySignals(): void {
  if (knowsSignals()) return;
  const { addEventListener } = EventTarget.prototype;
  EventTarget.prototype.addEventListener = function (this: EventTarget | undefined, type, listener, options) {
    // A bare `addEventListener(...)` has no receiver and means the global object.
    const target = this ?? globalThis;
    const signal = typeof options === 'object' ? options?.signal : undefined;
    if (signal?.aborted) return;
    addEventListener.call(target, type, listener, options);
    // Removal matches type, listener and capture phase, so it gets the same options.
    const leave = () => target.removeEventListener(type, listener, options);
    // Uses the saved native method, so this inner listener doesn't pass through the replacement
    // again.
    if (signal) addEventListener.call(signal, 'abort', leave, { once: true });
  };
}

/** Keeps presses, keys and the focus out of elements marked `inert`. */
function supplyInert(): void {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    configurable: true,
    get(this: HTMLElement): boolean {
      return this.hasAttribute('inert');
    },
    set(this: HTMLElement, inert: boolean) {
      // The attribute is the only store, so markup and property agree and `closest('[inert]')`
      // finds both.
      this.toggleAttribute('inert', inert);
      if (inert) leave(document.activeElement);
    },
  });
  // Returns the inert ancestor, or something falsy when the target is free. The setter uses it to
  // drop a focus that is already inside, the listeners to decide whether to block.
  const leave = (target: unknown) => {
    const locked = target instanceof HTMLElement && target.closest('[inert]');
    if (locked) target.blur();
    return locked;
  };
  // Listening in the capture phase on the document comes before the handlers of the elements
  // themselves. Blocking `focusin` can't prevent the focus, so `leave` blurs the element again.
  for (const type of ['focusin', 'pointerdown', 'mousedown', 'click', 'keydown'])
    document.addEventListener(
      type,
      event => {
        if (!leave(event.target)) return;
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      true,
    );
}
