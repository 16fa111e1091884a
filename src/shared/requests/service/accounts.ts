import type {
  Boot,
  CashierProfile,
  Order,
  PaymentMethods,
  SalesSettings,
  SalesType,
  Table,
  TableGroup,
} from '../../records';

/** Signing in and out, new accounts and passwords, and what a session may do. */
export interface AccountRequests {
  /** The tablet's app sends it as a form. */
  'POST /auth/login': { sent: { email: string; password: string } & Takeover; reply: SignInReply };
  'POST /auth/request-otp': { sent: { email: string }; reply: object };
  'POST /auth/verify-otp': { sent: CodeByMail & Takeover; reply: SignInReply };
  /** The same for whoever has just signed up. */
  'POST /auth/verify-email': { sent: CodeByMail; reply: object };
  'POST /auth/logout': { reply: object };

  'POST /auth/signup': {
    sent: {
      name: string;
      business_type: string;
      company_name: string;
      brand_name: string;
      email: string;
      phone: string;
      password: string;
    };
    reply: { email?: string };
  };
  'POST /auth/forgot-password': { sent: { email: string }; reply: { email: string } };
  'POST /auth/reset-password': { sent: CodeByMail & NewPassword; reply: { message: string } };
  'POST /auth/change-temporary-password': { sent: NewPassword; reply: { message: string } };

  'GET /auth/contexts': { reply: IdentityContexts };
  'POST /auth/act-as-member': { sent: { member_public_id: string }; reply: { menu_url: string } };
  'POST /auth/select-outlet': { sent: { store_id: number }; reply: object };
  'POST /auth/unlock-pos': { sent: { pin: string }; reply: object };
  'GET /mobile-apk/download-session': { reply: object };

  'GET /api/bootstrap': { reply: Boot };
  /** Whether the register may still be used here, and what it needs at once. */
  'GET /api/pos-access': {
    query: 'navigation' | 'store_id' | 'cashier_options' | 'cashier_startup' | 'cashier_floor';
    reply: { bootstrap?: Boot; cashierOptions?: CashierOptions; cashierStartup?: FloorStartup };
  };
}

/** The register that the account leaves for this one. */
interface Takeover {
  replace_pos_session_id?: number;
}

interface CodeByMail {
  email: string;
  otp: string;
}

interface NewPassword {
  password: string;
  confirm_password: string;
}

export interface SignInReply {
  /** The account still has a temporary password. */
  password_change_required?: boolean;
}

/** As whom a person can use the program: at work, and as a customer of companies. */
export interface IdentityContexts {
  person: { name: string; email: string };
  work: WorkContext;
  memberships: Membership[];
}

export interface WorkContext {
  company_name: string;
  role: string;
  view: string;
  /** A page of its own, or this page with a route. */
  url: string;
}

export interface Membership {
  public_id: string;
  company_name: string;
  level_name: string;
  points_balance: number;
  /** Empty when the company has no menu for customers. */
  menu_url: string;
}

export interface CashierOptions {
  salesSettings?: SalesSettings | null;
  paymentMethods?: PaymentMethods | null;
  /** How many open orders the service sends at once, and how many in short form. */
  workingFloorPageSize?: number;
  workingFloorSummaryPageSize?: number;
}

/** All that the floor needs, so that a register that starts can draw it at once. */
export interface FloorStartup {
  cashierProfile?: CashierProfile | undefined;
  posLayout?: { tables: Table[]; table_groups: TableGroup[]; table_count?: number };
  salesTypes?: SalesType[];
  floorOrders?: Order[];
}
