/** Makes a value when it is first asked for, so that loading a script doesn't wait for it. */
export function whenUsed<Value>(make: () => Value): () => Value {
  let made: { value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

/** Publishes a page global whose value is made when somebody first reads it. */
export function publishWhenUsed<Name extends keyof typeof globalThis>(
  name: Name,
  make: () => (typeof globalThis)[Name],
): void {
  const common = { configurable: true, enumerable: true };
  const settle = (value: (typeof globalThis)[Name]) => {
    Object.defineProperty(globalThis, name, { ...common, value, writable: true });
    return value;
  };
  Object.defineProperty(globalThis, name, { ...common, get: () => settle(make()), set: settle });
}
