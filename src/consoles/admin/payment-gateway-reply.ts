/** What the service keeps of the gateway's account in one environment. Credentials never reach the page. */
export interface DokuConfiguration {
  /**
   * Exactly 'production' is needed here; a missing value or 'staging' reads as 'sandbox'.
   */
  environment: 'production' | 'sandbox';
  enabled: boolean;
  checkoutEnabled: boolean;
  /** Basis points: the gateway's own fee, and what the service deducts from settlement. */
  providerMdrBps: number;
  /**
   * The service's own flag decides; without one, a given fee counts as configured, even a fee of
   * 0.
   */
  providerMdrConfigured: boolean;
  /**
   * In basis points too. A stored 0 stays 0, and the usual fee steps in where the reply names no
   * fee.
   */
  platformMarkupBps: number;
  credentialsConfigured: boolean;
  snapClientSecretConfigured: boolean;
  snapPrivateKeyConfigured: boolean;
  /** Both are the server's own gates before any live payment. */
  integrationAvailable: boolean;
  credentialKeyAvailable: boolean;
  callbackUrl: string;
  /**
   * The service's verdict, passed on as it came and not worked out from the flags above.
   */
  ready: boolean;
  reasons: string[];
  /** The service keeps settings only and starts no live payments. */
  configurationOnly: boolean;
  posCheckoutAvailable: boolean;
  capabilities: Record<'businessAccount' | 'qrisCheckout' | 'subAccountService' | 'webhookRegistered', boolean>;
  companies: DokuCompanySettings[];
  stores: DokuOutletMapping[];
}

export interface DokuCompanySettings {
  id: string;
  publicId: string;
  name: string;
  qrisEnabled: boolean;
  /**
   * Free text from the service; 'unconfigured' where the reply gives none.
   */
  status: string;
  storeCount: number;
}

export interface DokuOutletMapping {
  id: string;
  publicId: string;
  /**
   * Text like each id here, so that it can be compared with the id of a company whether the
   * service sent 7 or "7". Empty where the outlet names no company.
   */
  companyId: string;
  companyName: string;
  name: string;
  merchantId: string;
  subaccountId: string;
  splitRuleId: string;
  payoutReference: string;
  status: string;
  qrisEnabled: boolean;
  withdrawalsEnabled: boolean;
}

type Fields = Record<string, unknown>;

/**
 * Basis points, so 20 is 0.2 percent.
 */
const USUAL_FEE_BPS = 20;

/**
 * Makes null, text and numbers an empty record, so that a lookup on a malformed reply gives
 * undefined and does not throw.
 */
const fieldsOf = (value: unknown): Fields => (value && typeof value === 'object' ? (value as Fields) : {});
/**
 * What is not a list gives undefined, so that a chain of ?? goes on to the next name. An empty
 * list is an answer and ends the chain.
 */
const listOf = (value: unknown): Fields[] | undefined => (Array.isArray(value) ? value.map(fieldsOf) : undefined);
const isPresent = (value: unknown) => value !== undefined && value !== null;
/**
 * Goes by truthiness, unlike first: null, 0, false and '' are passed over, but an empty object is
 * taken.
 */
const firstGiven = (...values: unknown[]) => fieldsOf(values.find(Boolean));

/** The first value that is there; false, 0 and an empty text are. */
const first = (...values: unknown[]) => values.find(isPresent);
/**
 * Numbers become text, so an id of 7 is '7'; with nothing present the result is ''.
 */
const text = (...values: unknown[]) => String(first(...values) ?? '');
/**
 * The first value present decides, even when it is false: flag(false, true) is false. Put the more
 * specific source first.
 */
const flag = (...values: unknown[]) => Boolean(first(...values));
/**
 * Numeric text counts, so '25' gives 25. A present value that is no number gives 0; the later ones
 * are not tried then.
 */
const number = (...values: unknown[]) => Number(first(...values)) || 0;

/** The service has answered in several shapes over time; the rest of the console knows only this one. */
export function normalizeDokuResponse(value: unknown): DokuConfiguration {
  const reply = fieldsOf(value);
  // May be the reply itself, so the settings and the lists can lie side by side in one object.
  const settings = configurationOf(reply);
  const config = fieldsOf(settings['config']);
  const credentials = fieldsOf(settings['credential_fields']);
  // One flag that answers for both SNAP secrets where neither has a flag of its own.
  const funds = settings['funds_credentials_configured'];
  // One of the two objects is taken whole; they are not merged.
  const capabilities = fieldsOf(first(settings['capabilities'], config['capabilities']));
  // A mixed list: rows without a store_id are companies, the others are outlets. It is used for a
  // kind of row that has no list of its own.
  const merchants = listOf(reply['merchants']) ?? [];
  // Companies come before outlets, because outletOf looks up company names here. A row without an
  // id could not be addressed later and is dropped.
  const companies = (
    listOf(reply['companies']) ??
    listOf(reply['tenants']) ??
    merchants.filter(row => !isPresent(row['store_id']))
  )
    .map(companyOf)
    .filter(({ id }) => id);
  const stores = (
    listOf(reply['stores']) ??
    listOf(reply['outlets']) ??
    merchants.filter(row => isPresent(row['store_id']))
  )
    .map(row => outletOf(row, companies))
    .filter(({ id }) => id);
  return {
    environment: settings['environment'] === 'production' ? 'production' : 'sandbox',
    enabled: flag(settings['enabled']),
    checkoutEnabled: flag(settings['checkout_enabled']),
    providerMdrBps: number(settings['provider_mdr_bps']),
    providerMdrConfigured: flag(settings['provider_mdr_configured'], isPresent(settings['provider_mdr_bps'])),
    platformMarkupBps: number(settings['platform_fee_bps'], settings['platform_markup_bps'], USUAL_FEE_BPS),
    credentialsConfigured: flag(
      settings['credentials_configured'],
      settings['checkout_credentials_configured'],
      settings['credential_configured'],
    ),
    snapClientSecretConfigured: flag(
      settings['snap_client_secret_configured'],
      credentials['snap_client_secret'],
      funds,
    ),
    snapPrivateKeyConfigured: flag(settings['snap_private_key_configured'], credentials['snap_private_key'], funds),
    integrationAvailable: flag(settings['integration_available']),
    credentialKeyAvailable: flag(settings['credential_key_available']),
    callbackUrl: text(settings['callback_url']),
    ready: flag(settings['ready']),
    reasons: Array.isArray(settings['reasons']) ? settings['reasons'].map(String) : [],
    configurationOnly: flag(reply['configuration_only'], settings['configuration_only'], true),
    posCheckoutAvailable: flag(reply['pos_checkout_available'], settings['pos_checkout_available']),
    capabilities: {
      businessAccount: flag(capabilities['business_account']),
      qrisCheckout: flag(capabilities['qris_checkout']),
      subAccountService: flag(capabilities['sub_account_service']),
      webhookRegistered: flag(capabilities['webhook_registered']),
    },
    companies,
    stores,
  };
}

/**
 * Looks for a wrapper first, then for signs that the reply is itself the settings, then below
 * "config". If nothing fits, the reply is used and the defaults fill the gaps.
 */
function configurationOf(reply: Fields): Fields {
  const wrapped = reply['configuration'] || reply['provider_config'] || reply['global'];
  if (wrapped) return fieldsOf(wrapped);
  // The presence of 'enabled' is enough, even with the value false.
  if (reply['provider'] === 'doku' || 'enabled' in reply) return reply;
  const config = fieldsOf(reply['config']);
  // A "config" that does not name the provider may be just a part of the settings, so the reply is
  // kept then.
  return config['provider'] === 'doku' ? config : reply;
}

/**
 * The gateway's part of a company may be nested under one of four names or lie flat in the row;
 * with the row as last candidate, both read alike.
 */
function companyOf(row: Fields): DokuCompanySettings {
  const own = firstGiven(row['doku'], row['payment_provider'], row['provider_config'], row['integration'], row);
  // The row's company_id goes before its plain id, and the nested part is asked last.
  const id = text(row['company_id'], row['id'], own['company_id']);
  return {
    id,
    publicId: text(row['public_id'], row['company_public_id'], row['code']),
    name: text(row['brand_name'], row['legal_name'], row['company_name'], row['name'], `Company ${id}`),
    qrisEnabled: flag(own['qris_enabled'], row['qris_enabled'], own['enabled'], row['doku_enabled']),
    status: text(own['status'], row['doku_status'], row['status'], 'unconfigured'),
    storeCount: number(row['store_count'], row['outlet_count']),
  };
}

/**
 * Needs the finished companies: an outlet with company_id 7 and no company_name gets the name of
 * the company whose id is '7', or '' if there is none.
 */
function outletOf(row: Fields, companies: DokuCompanySettings[]): DokuOutletMapping {
  const { doku, payment_provider, provider_config, merchant, integration } = row;
  const own = firstGiven(doku, payment_provider, provider_config, merchant, integration, row);
  // Holds details such as the payout reference, and may lie in the nested part or directly in the
  // row.
  const config = firstGiven(own['config'], row['config']);
  // In a mixed row, store_id tells the outlet more surely than a plain id, so it is asked first.
  const id = text(row['store_id'], row['id'], own['store_id']);
  const companyId = text(row['company_id'], own['company_id']);
  return {
    id,
    publicId: text(row['public_id'], row['store_public_id'], row['code']),
    companyId,
    companyName: text(row['company_name'], companies.find(company => company.id === companyId)?.name),
    name: text(row['store_name'], row['outlet_name'], row['name'], `Outlet ${id}`),
    merchantId: text(own['external_merchant_id'], row['external_merchant_id']),
    subaccountId: text(own['external_subaccount_id'], row['external_subaccount_id']),
    splitRuleId: text(own['split_rule_id'], row['split_rule_id'], config['split_rule_id']),
    payoutReference: text(
      config['payout_reference'],
      config['payout_account_id'],
      own['payout_reference'],
      row['payout_reference'],
    ),
    status: text(own['status'], row['doku_status'], row['status'], 'unconfigured'),
    qrisEnabled: flag(own['qris_enabled'], row['qris_enabled']),
    withdrawalsEnabled: flag(own['withdrawals_enabled'], row['withdrawals_enabled']),
  };
}
