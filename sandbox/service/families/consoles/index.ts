import { REQUEST_LOG } from '../../request-log';
import type { Subsystem } from '../../subsystem';
import { analytics } from './analytics';
import { health } from './health';
import { liveAccess } from './live-access';
import { operatorSession } from './operator-session';
import { requestLogs } from './request-logs';

/** What the operators of the service see of all companies. */
export const consoles: Subsystem = {
  // The session's check stands first: what follows it is for operators alone.
  open: [operatorSession, health, requestLogs, liveAccess, analytics],
  indexes: { [REQUEST_LOG]: ['start_time'] },
};
