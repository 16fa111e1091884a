/** How far the service's clock was ahead of this device's when it was last heard, and who heard it. */
export interface ClockAhead {
  ahead: number;
  userId: number;
  companyId: number;
}

const KEY = 'kuvo.clock-ahead';

export function keepClockAhead(heard: ClockAhead): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(heard));
  } catch {
    // A start without a network then goes by the device's clock.
  }
}

export function keptClockAhead(): ClockAhead | null {
  try {
    return JSON.parse(localStorage.getItem(KEY) ?? 'null');
  } catch {
    return null;
  }
}

/** The time on papers: somebody may have set the device's clock wrong. */
export function paperTime(): number {
  return Date.now() + (Number(keptClockAhead()?.ahead) || 0);
}
