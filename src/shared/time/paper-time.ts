const AHEAD = 'kuvo.paper-clock-ahead';

/** Papers are drawn in pages of their own: they go by the clock that the register shows. */
export function keepPaperTime(shown: number): void {
  const ahead = String(Math.round((shown - Date.now()) / 1000) * 1000);
  try {
    if (localStorage.getItem(AHEAD) !== ahead) localStorage.setItem(AHEAD, ahead);
  } catch {
    // Papers then go by the device's clock.
  }
}

export function paperTime(): number {
  try {
    return Date.now() + Number(localStorage.getItem(AHEAD));
  } catch {
    return Date.now();
  }
}
