import { page } from '../shell/state';

/** What failures of requests, of the device and of the page have in common. */
interface Failure {
  message?: string;
  status?: number;
  code?: string;
  posReadUnavailable?: boolean;
}

const LAN_FAILURES = ['LOCAL_LAN_RETRY', 'LOCAL_LAN_NOT_READY', 'LOCAL_LAN_NO_MAIN'];

/** The service is there but can't work: its gateway answered, or its database is away. */
export function posGatewayUnavailable(thrown: unknown): boolean {
  const { posReadUnavailable, code, status } = asFailure(thrown);
  return posReadUnavailable === true || (!code && [502, 503, 504].includes(Number(status)));
}

/** The network failed, not the service. */
export function offlineNetworkFailure(thrown: unknown): boolean {
  const { status, code = '', message = '' } = asFailure(thrown);
  if (status || code === 'LOCAL_POS_READ_PENDING') return false;
  return (
    navigator.onLine === false ||
    thrown instanceof TypeError ||
    LAN_FAILURES.includes(code) ||
    /fetch|network|internet|connection/i.test(message)
  );
}

/** Neither the service nor a main register can be reached. */
export function posNetworkDisconnected(): boolean {
  return navigator.onLine === false && page.zazavevoPresence.status?.mainReachable !== true;
}

function asFailure(thrown: unknown): Failure {
  return (thrown ?? {}) as Failure;
}
