const LONGEST_MS = 1000;

interface Burst {
  /** How long to wait for more that belongs to it. */
  delay(pause: number): number;
  end(): void;
}

/** Things that happen right after each other are dealt with together; but where they never cease, once a second. */
export function createBurst(): Burst {
  let begun = 0;
  return {
    delay(pause) {
      begun ||= Date.now();
      return Math.max(0, Math.min(pause, begun + LONGEST_MS - Date.now()));
    },
    end() {
      begun = 0;
    },
  };
}
