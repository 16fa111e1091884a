import type { RunStatus } from '../../../../../src/shared/requests/service/migration/runs';

export interface RunCommand {
  /** "capture" preserves the source and stops there. */
  action: 'start' | 'capture' | 'pause' | 'resume' | 'cancel';
  time: number;
}

/** How long a run works, in milliseconds, and where it stops once until somebody resumes it. */
export interface WorkLength {
  whole: number;
  stop?: number | undefined;
}

export interface Standing {
  status: RunStatus;
  /** Milliseconds of work done so far; they never fall. */
  worked: number;
  /** When it came to that. */
  since: number;
  /** When the work had come that far. */
  timeOf(worked: number): number;
}

/** Until a worker takes up what was queued. */
const PICKED_UP = 3000;

/** Where the commands and the time since have brought a run whose plan was ready at `since`. */
export function standingAt(now: number, since: number, commands: readonly RunCommand[], length: WorkLength): Standing {
  const { whole, stop = whole } = length;
  const spans: { begin: number; before: number; done: number }[] = [];
  let status: RunStatus = 'ready';
  let worked = 0;
  commands.forEach(({ action, time }, place) => {
    if (action === 'pause' || action === 'cancel') {
      status = action === 'pause' ? 'paused' : 'cancelled';
      since = time;
      return;
    }
    const until = commands[place + 1]?.time ?? now;
    const begin = time + PICKED_UP;
    const goal = worked < stop ? stop : whole;
    const done = Math.max(0, Math.min(until - begin, goal - worked));
    spans.push({ begin, before: worked, done });
    worked += done;
    if (until < begin) status = 'queued';
    else if (worked < goal) status = 'running';
    else status = goal === whole ? 'completed' : 'failed';
    since = until < begin ? time : begin + done;
  });
  const timeOf = (reached: number) => {
    const span = spans.find(({ before, done }) => reached <= before + done);
    return span ? span.begin + reached - span.before : since;
  };
  return { status, worked, since, timeOf };
}

/** The same work, that many times as slow. */
export function slowed(standing: Standing, times: number): Standing {
  const { worked, timeOf } = standing;
  return { ...standing, worked: worked / times, timeOf: reached => timeOf(reached * times) };
}
