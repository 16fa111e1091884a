/** Adds what older web views lack; what is there stays as it is. */
function supply(owner: object, methods: Record<string, unknown>): void {
  for (const [name, method] of Object.entries(methods))
    if (!(name in owner)) Object.defineProperty(owner, name, { value: method, configurable: true, writable: true });
}

function at(this: ArrayLike<unknown>, index: number): unknown {
  const position = Math.trunc(index) || 0;
  return this[position < 0 ? this.length + position : position];
}

function replaceAll(this: string, searched: string | RegExp, replacement: string): string {
  if (searched instanceof RegExp) {
    if (!searched.flags.includes('g')) throw new TypeError('replaceAll must be called with a global RegExp');
    return this.replace(searched, replacement);
  }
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
    return this[findLastIndex.call(this, test)];
  },
  toReversed(this: unknown[]): unknown[] {
    return [...this].reverse();
  },
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number): unknown[] {
    return [...this].sort(compare);
  },
};

/** The register runs in web views from Chrome 84 on; the build lowers syntax, this supplies the library. */
export function supplyMissingFeatures(): void {
  supply(String.prototype, { at, replaceAll });
  supply(Array.prototype, LIST_METHODS);
  supply(Object, { hasOwn: (record: object, key: PropertyKey) => !!Object.getOwnPropertyDescriptor(record, key) });
  supply(Element.prototype, {
    replaceChildren(this: Element, ...nodes: (Node | string)[]): void {
      this.textContent = '';
      this.append(...nodes);
    },
  });
  if (!('inert' in HTMLElement.prototype)) supplyInert();
}

/** Keeps presses, keys and the focus out of elements marked `inert`. */
function supplyInert(): void {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    configurable: true,
    get(this: HTMLElement): boolean {
      return this.hasAttribute('inert');
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', inert);
      if (inert) leave(document.activeElement);
    },
  });
  const leave = (target: unknown) => {
    const locked = target instanceof HTMLElement && target.closest('[inert]');
    if (locked) target.blur();
    return locked;
  };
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
