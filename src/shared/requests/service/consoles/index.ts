import type { DatabaseRequests } from './database';
import type { DatabaseViewerRequests } from './database-viewer';
import type { OperatorRequests } from './operator';
import type { PasswordRequests } from './passwords';
import type { PaymentProviderRequests } from './payment-provider';
import type { ProviderRequests } from './provider';
import type { ServerRequests } from './server';
import type { TenantRequests } from './tenants';

/** What the operators' console asks for, and the page of the platform's own staff. */
export interface ConsoleRequests
  extends OperatorRequests,
    TenantRequests,
    PasswordRequests,
    PaymentProviderRequests,
    ServerRequests,
    DatabaseRequests,
    DatabaseViewerRequests,
    ProviderRequests {}
