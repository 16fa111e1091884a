import { REQUEST_LOG } from '../../request-log';
import type { Subsystem } from '../../subsystem';
import { analytics } from './analytics';
import { database } from './database';
import { debugViewer } from './debug-viewer';
import { health } from './health';
import { landingAnalytics } from './landing-analytics';
import { liveAccess } from './live-access';
import { accountRecovery, operatorAccount } from './operator-account';
import { operatorSession } from './operator-session';
import { outletErrors } from './outlet-errors';
import { passwords } from './passwords';
import { paymentProvider } from './payment-provider';
import { registerActivity } from './register-activity';
import { registerSessions } from './register-sessions';
import { requestLogs } from './request-logs';
import { serverControl } from './server-control';
import { siteSetup } from './site-setup';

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
    serverControl,
    passwords,
    registerSessions,
    registerActivity,
    database,
    paymentProvider,
    siteSetup,
  ],
  families: [debugViewer],
  indexes: { [REQUEST_LOG]: ['start_time'] },
};
