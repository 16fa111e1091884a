/** What the person chose for the keyboard on this device. Without storage, nothing is remembered. */
export interface StoredChoice<Value extends string> {
  read(): Value | null;
  write(value: Value | null): void;
}

export function storedChoice<Value extends string>(name: string, values: readonly Value[]): StoredChoice<Value> {
  const key = `nalvo.pos.keyboard.${name}`;
  return {
    read() {
      try {
        const stored = localStorage.getItem(key);
        return values.find(value => value === stored) ?? null;
      } catch {
        return null;
      }
    },
    write(value) {
      try {
        if (value === null) localStorage.removeItem(key);
        else localStorage.setItem(key, value);
      } catch {
        // The choice still holds until the page is left.
      }
    },
  };
}
