/** What the outside gateway for QR payments needs to know, for each of its environments. */
export interface PaymentProviderRequests {
  'GET /api/zorim/payment-providers/doku': {
    /** Without one, that in use. */
    query: 'environment';
    reply: { data: PaymentProviderReply };
  };
  'PUT /api/zorim/payment-providers/doku': {
    sent: {
      environment: string;
      enabled: boolean;
      checkout_enabled: boolean;
      /** Basis points. */
      platform_fee_bps: number;
      config: { capabilities: GatewayCapabilities };
      /** Those that are to be replaced; none ever comes back. */
      credentials?: Partial<Record<GatewayCredential, string>>;
    };
    reply: object;
  };
  'PUT /api/zorim/payment-providers/doku/companies/{id}': {
    sent: { environment: string; enabled: boolean; qris_enabled: boolean };
    reply: object;
  };
  'PUT /api/zorim/payment-providers/doku/stores/{id}': {
    sent: { environment: string; enabled: boolean; account_id: string } & OutletMapping;
    reply: object;
  };
}

export type GatewayCredential = 'client_id' | 'secret_key' | 'snap_client_secret' | 'snap_private_key';

export type GatewayCapabilities = Record<
  'business_account' | 'qris_checkout' | 'sub_account_service' | 'webhook_registered',
  boolean
>;

/** The plainest of the shapes that pages take. */
interface PaymentProviderReply {
  configuration: {
    environment: string;
    enabled: boolean;
    checkout_enabled: boolean;
    /** The gateway's own fee in basis points. */
    provider_mdr_bps?: number;
    platform_fee_bps: number;
    credentials_configured: boolean;
    snap_client_secret_configured: boolean;
    snap_private_key_configured: boolean;
    /** Both are the service's own gates before any live payment. */
    integration_available: boolean;
    credential_key_available: boolean;
    callback_url: string;
    ready: boolean;
    /** What is still missing. */
    reasons: string[];
    capabilities: Partial<GatewayCapabilities>;
  };
  companies: {
    company_id: number;
    public_id?: string;
    name: string;
    store_count: number;
    qris_enabled?: boolean;
    status?: string;
  }[];
  stores: ({
    store_id: number;
    public_id: string;
    company_id: number;
    store_name: string;
  } & Partial<OutletMapping>)[];
  /** The service keeps settings only and starts no live payments. */
  configuration_only: boolean;
  pos_checkout_available?: boolean;
}

/** What the gateway calls the outlet, and where its money goes. */
export interface OutletMapping {
  external_merchant_id: string;
  external_subaccount_id: string;
  split_rule_id: string;
  status: string;
  qris_enabled: boolean;
  withdrawals_enabled: boolean;
  config: { payout_reference: string };
}
