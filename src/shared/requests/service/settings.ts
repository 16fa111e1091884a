import type {
  Epoch,
  IntegrationKey,
  OnlineOutletRecord,
  OnlineOutletRules,
  OutletPhoto,
  PublicLibrary,
  QueueCategory,
} from '../../records';

/** How a company and its outlets work, and what guests see of them. */
export interface SettingsRequests {
  'GET /api/settings': { query: 'store_id' | 'company_id'; reply: { data: SettingRow[] } };
  'PUT /api/settings': { sent: SettingRow & { store_id: number | null; company_id?: number }; reply: object };
  'GET /api/audit': { query: 'company_id'; reply: { data: AuditEntry[] } };
  /** `scopes` are those that a key can have. */
  'GET /api/integrations/api-keys': { query: 'company_id'; reply: { data: IntegrationKey[]; scopes?: string[] } };
  'POST /api/timezone/resolve': {
    sent: { latitude: number; longitude: number };
    reply: { data: { timezone: string } };
  };

  'GET /api/branding': { query: 'store_id'; reply: { data: Record<LogoScope, BrandLogo | null> } };
  'POST /api/branding/logo': {
    sent: { scope: LogoScope; store_id: number; image: File; alt_text?: string };
    /** Either beside the data or within. */
    reply: { url?: string; data?: Pick<BrandLogo, 'url'> };
  };
  'DELETE /api/branding/logo/{id}': { reply: null };
  /** `_` is the time of a read that no copy may answer. */
  'GET /api/store-qr': { query: 'store_id' | '_'; reply: { data: StoreQr } };
  'GET /api/store-qr/download': { query: 'store_id'; reply: Blob };

  'GET /api/online-outlets/{id}': { reply: { data: OnlineOutletRecord } };
  'PUT /api/online-outlets/{id}': { sent: OnlineOutletRules; reply: object };
  'POST /api/online-outlets/{id}/photos': { sent: { image: File }; reply: { data: OutletPhoto } };
  'DELETE /api/online-outlets/{id}/photos/{photo}': { reply: null };
  'GET /api/queue-settings': { query: 'store_id'; reply: { data: QueueSettings } };
  'PUT /api/queue-settings': {
    sent: QueueSettings['rules'] & { store_id: number | undefined; categories: QueueCategory[] };
    reply: object;
  };

  'GET /api/public-library': { query: 'store_id' | '_'; reply: { data: PublicLibrary } };
  'PUT /api/public-library': {
    sent: Omit<PublicLibrary, 'posters' | 'public_url' | 'public_path'> & { store_id: number | null };
    reply: object;
  };
  'POST /api/public-library/posters': {
    sent: { store_id: number; alt_text: string; image: File };
    reply: object;
  };
  'DELETE /api/public-library/posters/{id}': { reply: null };
}

/** A value of any kind. */
export interface SettingRow {
  scope: string;
  key: string;
  value: unknown;
}

export interface AuditEntry {
  create_time: Epoch;
  user_name?: string | null;
  action: string;
  entity_type: string;
  entity_id?: number | string | null;
}

type LogoScope = 'company' | 'store';

export interface BrandLogo {
  id: number;
  url: string;
  alt_text?: string;
}

/** The code that opens the outlet's menu on a guest's phone, and its picture as a data address. */
export interface StoreQr {
  url: string;
  data_url: string;
  filename: string;
  store: { name: string };
  qr_spec?: { error_correction?: string; quiet_zone_modules?: number };
  compatibility?: QrReadiness;
}

/** What the service found out about an outlet's customer links. */
export interface QrReadiness {
  wechat_technical_ready?: boolean;
  checks?: { ok: boolean; label: string; action?: string }[];
  note?: string;
}

export interface QueueSettings {
  rules: { active: boolean; note?: string };
  categories: {
    id: number;
    name: string;
    code?: string | null;
    data?: Partial<Pick<QueueCategory, 'serial' | 'min_people' | 'max_people'>>;
  }[];
}
