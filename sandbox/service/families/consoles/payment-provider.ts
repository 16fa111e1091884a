/*
 * Keeps the settings of an outside payment gateway for two environments and tells what still has
 * to be done before it is ready. Everything lies in the key-value store: the main settings under
 * the environment's name, the mappings of companies and outlets under environment and id. Saving
 * the main settings also marks their environment as the current one, which a later read falls back
 * on. Credentials come in as text but are reduced to flags before they are stored.
 */
import type { Store } from '../../../../src/shared/records';
import type {
  GatewayCapabilities,
  GatewayCredential,
  OutletMapping,
} from '../../../../src/shared/requests/service/consoles/payment-provider';
import type { ClientCompany } from '../../company-access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';

/**
 * Under this kind lie both environments and the entry "current". The mappings use kinds of their
 * own with "-company" or "-store" added.
 */
const KIND = 'payment-provider';
const PATH = '/api/zorim/payment-providers/doku';
/**
 * Only these names are picked from the credentials of a request; others are dropped.
 */
const CREDENTIALS: GatewayCredential[] = ['client_id', 'secret_key', 'snap_client_secret', 'snap_private_key'];

interface Stored {
  enabled: boolean;
  checkout_enabled: boolean;
  /**
   * In hundredths of a percent: 20 is 0.2 percent and 10,000 is 100 percent.
   */
  platform_fee_bps: number;
  capabilities: Partial<GatewayCapabilities>;
  /** Of a credential the sandbox keeps only that there is one. */
  credentials: Partial<Record<GatewayCredential, true>>;
}

/**
 * Every environment that was never saved shares this one object, so build a new one, as the PUT
 * does, and never change it in place.
 */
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
  const stored = (environment: string) => values.get<Stored>(KIND, environment) ?? NEW;
  // Gives undefined where nothing was saved; spread into a row, that adds no fields.
  const settingsOf = (kind: 'company' | 'store', environment: string, id: number) =>
    values.get<Partial<OutletMapping>>(`${KIND}-${kind}`, `${environment}:${id}`);
  // Replaces the whole mapping, so a field that the request leaves out is gone afterwards. The
  // environment becomes part of the key and is not stored among the settings.
  const keep = (kind: 'company' | 'store', id: number, { environment, ...settings }: Fields) => {
    if (!records.get(kind === 'company' ? 'companies' : 'stores', id)) throw notFound('This record');
    // A status that was sent wins. Without one, enabled: true gives "active" and an empty body
    // gives "unconfigured".
    const status = settings.status ?? (settings.enabled ? 'active' : 'unconfigured');
    values.set(`${KIND}-${kind}`, `${environmentOf(environment)}:${id}`, { ...settings, status });
    return { data: {} };
  };
  const configured = (environment: string) => {
    // Takes the credentials out of what is spread below, so the answer carries just the yes-or-no
    // fields made from them.
    const { credentials, ...settings } = stored(environment);
    const has = (...names: GatewayCredential[]) => names.every(name => credentials[name]);
    // The two SNAP credentials are reported below but do not hold back readiness.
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
    .get(PATH, c => {
      // The environment asked for comes first, then the one saved last, then the sandbox. A wrong
      // name in the query is refused, not replaced by the fallback.
      const environment = environmentOf(queryOf(c).environment ?? values.get<string>(KIND, 'current') ?? 'sandbox');
      const companies = records
        .list<ClientCompany>('companies', { sort: 'brand_name' })
        .map(({ id, public_id, brand_name }) => ({
          company_id: id,
          public_id,
          name: brand_name,
          store_count: records.count('stores', { company: id }),
          ...settingsOf('company', environment, id),
        }));
      const stores = records.list<Store & Row>('stores').map(({ id, public_id, company_id, name }) => {
        return { store_id: id, public_id, company_id, store_name: name, ...settingsOf('store', environment, id) };
      });
      return { data: { configuration: configured(environment), companies, stores, configuration_only: true } };
    })
    .put(PATH, async c => {
      const {
        environment: asked,
        enabled,
        checkout_enabled,
        platform_fee_bps,
        config,
        credentials,
      } = await bodyFields(c);
      const environment = environmentOf(asked);
      // Both ends are allowed, and a number sent as text, such as "20", is refused because
      // isInteger does not convert.
      if (!Number.isInteger(platform_fee_bps) || Number(platform_fee_bps) < 0 || Number(platform_fee_bps) > 10_000)
        throw new ServiceError(422, 'INVALID_FEE', 'The platform fee must be between 0 and 100 percent.');
      const before = stored(environment);
      // A blank credential counts as not given, so a form can be saved again without typing the
      // stored ones anew.
      const given = CREDENTIALS.filter(name => String((credentials as Fields | undefined)?.[name] ?? '').trim());
      // Switches, fee and capabilities are replaced as a whole, while credentials are merged: with
      // client_id stored and secret_key given, both are there afterwards.
      const next: Stored = {
        enabled: enabled === true,
        checkout_enabled: checkout_enabled === true,
        platform_fee_bps: Number(platform_fee_bps),
        capabilities: ((config as Fields | undefined)?.capabilities ?? {}) as Stored['capabilities'],
        credentials: { ...before.credentials, ...Object.fromEntries(given.map(name => [name, true as const])) },
      };
      values.set(KIND, environment, next);
      values.set(KIND, 'current', environment);
      return { data: {} };
    })
    .put(`${PATH}/companies/:id{\\d+}`, async c => keep('company', Number(c.req.param('id')), await bodyFields(c)))
    .put(`${PATH}/stores/:id{\\d+}`, async c => keep('store', Number(c.req.param('id')), await bodyFields(c)));
};

function environmentOf(value: unknown): 'sandbox' | 'production' {
  if (value === 'sandbox' || value === 'production') return value;
  throw new ServiceError(400, 'INVALID_ENVIRONMENT', 'Choose the sandbox or production.');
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
  // Keeps the reasons whose condition does not hold, in the order above. With all but the webhook
  // done, one reason remains and the gateway is not ready.
  return needed.flatMap(([done, reason]) => (done ? [] : [reason]));
}
