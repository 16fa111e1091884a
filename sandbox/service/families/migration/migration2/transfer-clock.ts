import type { PlanTable } from '../../../../../src/shared/requests/service/migration/runs';
import { type RunCommand, type Standing, standingAt } from '../runs/run-clock';
import { rowsIn } from '../runs/run-work';
import type { Refusal } from './pairing-codes';

export interface TransferCommand {
  action: 'start' | 'pause' | 'resume';
  time: number;
  /** The digest of the pairing code that it was given. */
  code: string;
}

/** When each step of a transfer is done, in milliseconds of work. */
export interface TransferSteps {
  snapshot: number;
  upload: number;
  verification: number;
}

export function stepsOf(tables: readonly PlanTable[]): TransferSteps {
  const rows = rowsIn(tables);
  const snapshot = 2000 + rows / 60;
  const upload = snapshot + 3000 + rows / 12;
  return { snapshot, upload, verification: upload + 2000 + rows / 100 };
}

export interface TransferStanding extends Standing {
  /** Why the receiver let it in no more. */
  refusal: Refusal | undefined;
}

/** Where a transfer stands: it needs the receiver from its first chunk on, and a code that opens it. */
export function transferAt(
  now: number,
  commands: readonly TransferCommand[],
  { snapshot, verification: whole }: TransferSteps,
  refusalOf: (code: string) => Refusal,
): TransferStanding {
  const followed: RunCommand[] = [];
  let refusal: Refusal | undefined;
  const since = commands[0]!.time;
  commands.forEach(({ action, time, code }, place) => {
    followed.push({ action, time });
    refusal = undefined;
    if (action === 'pause') return;
    const { timeOf } = standingAt(Number.MAX_SAFE_INTEGER, since, followed, { whole });
    const ended = refusalOf(code);
    const refused = Math.max(time, timeOf(snapshot), ended.time);
    const until = commands[place + 1]?.time ?? now;
    if (refused > until || refused >= timeOf(whole)) return;
    followed.push({ action: 'pause', time: refused });
    refusal = { ...ended, time: refused };
  });
  return { ...standingAt(now, since, followed, { whole }), refusal };
}
