const MINUTE = 60_000;

interface IdleRegister {
  now: number;
  lastCheck: number;
  lastInput: number;
  /** It works from its own database. */
  local: boolean;
  online: boolean;
  visible: boolean;
  busy: boolean;
  slow: boolean;
  /** It takes its data from a main register. */
  mainReachable: boolean;
}

/** Whether a register that nobody touches should ask the service for news. */
export function catchUpDue({ now, lastCheck, lastInput, slow, ...register }: IdleRegister): boolean {
  const { local, online, visible, busy, mainReachable } = register;
  if (!local || !online || !visible || busy || mainReachable) return false;
  return now - lastCheck >= (slow ? 30 : 15) * MINUTE && now - lastInput >= MINUTE / 2;
}
