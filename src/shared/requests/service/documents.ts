import type { ReceiptProfile } from '../../../print/document/receipt-data';
import type { HelpPreferences } from '../../../shell/state-fields';
import type {
  CashierProfile,
  Company,
  CustomerMenuProfile,
  DeliveryRules,
  Epoch,
  PaymentMethods,
  SalesSettings,
} from '../../records';

/** One record of settings for each outlet, company or person, by its address. */
export interface SettingsRecords {
  '/api/cashier-profile': CashierProfile;
  '/api/receipt-profile': ReceiptProfile;
  '/api/payment-methods': PaymentMethods;
  '/api/customer-menu-profile': { profile: Partial<CustomerMenuProfile> };
  '/api/delivery-settings': { rules: DeliveryRules };
  '/api/sales-settings': SalesSettings;
  '/api/company': Company;
  /** Of whoever is signed in. */
  '/api/tutorial': HelpPreferences;
}

/** What is left out stays; in its parts, field by field. */
type SentSettings<Settings> = Omit<Partial<Settings>, keyof Owner> & Owner;

interface Owner {
  /** Whose they are, where the address doesn't say it. */
  store_id?: number | null;
  company_id?: number | null;
  expected_update_time?: Epoch | undefined;
}

type Reads = {
  [Path in keyof SettingsRecords as `GET ${Path}`]: {
    query: 'store_id' | 'company_id';
    reply: { data: SettingsRecords[Path] };
  };
};

type Changes = {
  [Path in Exclude<keyof SettingsRecords, '/api/company'> as `PUT ${Path}`]: {
    sent: SentSettings<SettingsRecords[Path]>;
    reply: Path extends Unanswered ? object : { data: SettingsRecords[Path] };
  };
};

/** Nothing comes back but that it is done. */
type Unanswered = '/api/customer-menu-profile' | '/api/delivery-settings';

export interface DocumentRequests extends Reads, Changes {
  'PATCH /api/company': { query: 'company_id'; sent: SentSettings<Company>; reply: { data: Company } };
}
