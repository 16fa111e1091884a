import { REQUEST_LOG } from '../../request-log';
import type { Subsystem } from '../../subsystem';
import { analytics } from './analytics';
import { health } from './health';
import { landingAnalytics } from './landing-analytics';
import { liveAccess } from './live-access';
import { newOutlets } from './new-outlets';
import { accountRecovery, operatorAccount } from './operator-account';
import { operatorSession } from './operator-session';
import { outletErrors } from './outlet-errors';
import { provider } from './provider';
import { USAGE } from './provider/usage';
import { requestLogs } from './request-logs';

/** What the operators of the service see of all companies. */
export const consoles: Subsystem = {
  // What follows the session's check is for operators alone.
  open: [
    accountRecovery,
    operatorSession,
    operatorAccount,
    health,
    requestLogs,
    liveAccess,
    analytics,
    landingAnalytics,
    outletErrors,
    newOutlets,
  ],
  families: provider,
  indexes: { [REQUEST_LOG]: ['start_time'], [USAGE]: ['time'] },
};
