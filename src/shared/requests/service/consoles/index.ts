import type { DatabaseRequests } from './database';
import type { DatabaseViewerRequests } from './database-viewer';
import type { HealthRequests } from './health';
import type { LandingRequests } from './landing';
import type { LetterRequests } from './letters';
import type { OperatorRequests } from './operator';
import type { OutletErrorRequests } from './outlet-errors';
import type { NewOutletRequests } from './outlets';
import type { PasswordRequests } from './passwords';
import type { PaymentProviderRequests } from './payment-provider';
import type { ProviderRequests } from './provider';
import type { QrStudioRequests } from './qr-studio';
import type { RegisterRequests } from './registers';
import type { RequestLogRequests } from './request-logs';
import type { ServerRequests } from './server';
import type { SiteSetupRequests } from './site-setup';
import type { StaffRequests } from './staff';
import type { TenantRequests } from './tenants';
import type { TrafficRequests } from './traffic';

/** What the operators' console asks for, and the page of the platform's own staff. */
export interface ConsoleRequests
  extends OperatorRequests,
    TenantRequests,
    PasswordRequests,
    PaymentProviderRequests,
    ServerRequests,
    SiteSetupRequests,
    StaffRequests,
    DatabaseRequests,
    DatabaseViewerRequests,
    ProviderRequests,
    HealthRequests,
    LandingRequests,
    LetterRequests,
    OutletErrorRequests,
    NewOutletRequests,
    QrStudioRequests,
    RegisterRequests,
    RequestLogRequests,
    TrafficRequests {}
