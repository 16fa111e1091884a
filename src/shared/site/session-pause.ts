/** What a visitor has paused stays so in this tab, where the browser keeps anything at all. */
export function sessionPause(key: string): { read: () => boolean; write: (paused: boolean) => void } {
  return {
    read() {
      try {
        return sessionStorage.getItem(key) === 'true';
      } catch {
        return false;
      }
    },
    write(paused) {
      try {
        sessionStorage.setItem(key, String(paused));
      } catch {
        // Then it is paused until the page is left.
      }
    },
  };
}
