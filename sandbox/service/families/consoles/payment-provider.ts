import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';

const KIND = 'payment-provider';
const CREDENTIALS = ['client_id', 'secret_key', 'snap_client_secret', 'snap_private_key'];

interface Stored {
  enabled: boolean;
  checkout_enabled: boolean;
  platform_fee_bps: number;
  capabilities: Fields;
  /** Of a credential the sandbox keeps only that there is one. */
  credentials: Record<string, true>;
}

const NEW: Stored = {
  enabled: false,
  checkout_enabled: false,
  platform_fee_bps: 20,
  capabilities: {},
  credentials: {},
};

/** What the outside gateway needs to know. Nobody is called, and registers keep asking guests for their own QR payment. */
export const paymentProvider: Family = service => {
  const { records, values } = service;
  const path = '/api/zorim/payment-providers/doku';
  const stored = (environment: string) => values.get<Stored>(KIND, environment) ?? NEW;
  const rowSettings = (kind: 'company' | 'store', environment: string, id: number) =>
    values.get<Fields>(`${KIND}-${kind}`, `${environment}:${id}`) ?? {};
  const configured = (environment: string) => {
    const { credentials, ...settings } = stored(environment);
    const has = (...names: string[]) => names.every(name => credentials[name]);
    const reasons = reasonsOf(stored(environment), has('client_id', 'secret_key'));
    return {
      provider: 'doku',
      environment,
      ...settings,
      credentials_configured: has('client_id', 'secret_key'),
      snap_client_secret_configured: has('snap_client_secret'),
      snap_private_key_configured: has('snap_private_key'),
      integration_available: false,
      credential_key_available: true,
      callback_url: 'https://kuvo.example/api/payments/doku/callback',
      ready: !reasons.length,
      reasons,
    };
  };
  return newRoutes()
    .get(path, c => {
      const environment = environmentOf(c.req.query('environment') ?? values.get<string>(KIND, 'current') ?? 'sandbox');
      const companies = records.list('companies', { sort: 'brand_name' }).map(({ id, brand_name, legal_name }) => ({
        company_id: id,
        brand_name: brand_name ?? legal_name,
        store_count: records.count('stores', { company: id }),
        doku: rowSettings('company', environment, id),
      }));
      const stores = records.list('stores').map(({ id, public_id, company_id, name }) => {
        const settings = rowSettings('store', environment, id);
        return { store_id: id, public_id, company_id, store_name: name, doku: settings };
      });
      return c.json({ data: { configuration: configured(environment), companies, stores, configuration_only: true } });
    })
    .put(path, async c => {
      const {
        environment: asked,
        enabled,
        checkout_enabled,
        platform_fee_bps,
        config,
        credentials,
      } = await bodyFields(c);
      const environment = environmentOf(asked);
      if (!Number.isInteger(platform_fee_bps) || Number(platform_fee_bps) < 0 || Number(platform_fee_bps) > 10_000)
        throw new ServiceError(422, 'INVALID_FEE', 'The platform fee must be between 0 and 100 percent.');
      const before = stored(environment);
      const given = CREDENTIALS.filter(name => String((credentials as Fields | undefined)?.[name] ?? '').trim());
      const next: Stored = {
        enabled: enabled === true,
        checkout_enabled: checkout_enabled === true,
        platform_fee_bps: Number(platform_fee_bps),
        capabilities: ((config as Fields | undefined)?.capabilities ?? {}) as Fields,
        credentials: { ...before.credentials, ...Object.fromEntries(given.map(name => [name, true as const])) },
      };
      values.set(KIND, environment, next);
      values.set(KIND, 'current', environment);
      return c.json({ data: { configuration: configured(environment) } });
    })
    .put(`${path}/:kind{companies|stores}/:id{\\d+}`, async c => {
      const kind = c.req.param('kind') === 'companies' ? 'company' : 'store';
      const id = Number(c.req.param('id'));
      requireRow(service, kind, id);
      const { environment, ...settings } = await bodyFields(c);
      const status = settings.status ?? (settings.enabled ? 'active' : 'unconfigured');
      values.set(`${KIND}-${kind}`, `${environmentOf(environment)}:${id}`, { ...settings, status });
      return c.json({ data: { ...settings, status } });
    });
};

function environmentOf(value: unknown): 'sandbox' | 'production' {
  if (value === 'sandbox' || value === 'production') return value;
  throw new ServiceError(400, 'INVALID_ENVIRONMENT', 'Choose the sandbox or production.');
}

function requireRow({ records }: Service, kind: 'company' | 'store', id: number): void {
  if (!records.get(kind === 'company' ? 'companies' : 'stores', id)) throw notFound('This record');
}

function reasonsOf({ enabled, checkout_enabled, capabilities }: Stored, hasCredentials: boolean): string[] {
  const needed: [done: unknown, reason: string][] = [
    [enabled, 'Enable the provider.'],
    [checkout_enabled, 'Enable the QRIS checkout.'],
    [hasCredentials, 'Store the client ID and the secret key.'],
    [capabilities.business_account, 'Open a business account at the gateway.'],
    [capabilities.qris_checkout, 'Have the gateway allow QRIS checkout.'],
    [capabilities.webhook_registered, 'Register the callback URL at the gateway.'],
  ];
  return needed.flatMap(([done, reason]) => (done ? [] : [reason]));
}
