import { REQUEST_LOG } from '../../request-log';
import type { Subsystem } from '../../subsystem';
import { analytics } from './analytics';
import { database } from './database';
import { debugViewer } from './debug-viewer';
import { health } from './health';
import { landingAnalytics } from './landing-analytics';
import { letters } from './letters/letters';
import { liveAccess } from './live-access';
import { newOutlets } from './new-outlets';
import { accountRecovery, operatorAccount } from './operator-account';
import { operatorSession } from './operator-session';
import { outletErrors } from './outlet-errors';
import { passwords } from './passwords';
import { paymentProvider } from './payment-provider';
import { clientCompanies } from './provider/client-companies';
import { providerAccounts } from './provider/provider-accounts';
import { salesCleanup } from './provider/sales-cleanup';
import { USAGE, usage } from './provider/usage';
import { qrStudio } from './qr-studio';
import { registerActivity } from './register-activity';
import { registerSessions } from './register-sessions';
import { requestLogs } from './request-logs';
import { serverControl } from './server-control';
import { siteSetup } from './site-setup';
import { staffAccounts, staffWorkspace } from './staff-accounts';
import { tenants } from './tenants';

/** What the operators of the service see of all companies. */
export const consoles: Subsystem = {
  // What follows the session's check is for operators alone.
  open: [
    accountRecovery,
    staffWorkspace,
    operatorSession,
    operatorAccount,
    health,
    requestLogs,
    liveAccess,
    analytics,
    landingAnalytics,
    outletErrors,
    serverControl,
    staffAccounts,
    letters,
    passwords,
    registerSessions,
    registerActivity,
    database,
    paymentProvider,
    siteSetup,
    qrStudio,
    newOutlets,
    tenants,
  ],
  families: [debugViewer, clientCompanies, providerAccounts, salesCleanup, usage],
  indexes: { [REQUEST_LOG]: ['start_time'], [USAGE]: ['time'] },
};
