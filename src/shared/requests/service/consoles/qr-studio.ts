import type { CompanyChoice, OutletState } from './companies';

/** What the print studio makes its cards of. Staff of the workspace have the same behind their own sign-in. */
export interface QrStudioRequests {
  'GET /api/zorim/qr-studio/companies': Companies;
  'GET /api/zorim/qr-studio/targets': Targets;
  'POST /api/zorim/qr-studio/codes': Codes;
  'GET /api/zorim/ext/qr-studio/companies': Companies;
  'GET /api/zorim/ext/qr-studio/targets': Targets;
  'POST /api/zorim/ext/qr-studio/codes': Codes;
}

interface Companies {
  reply: { data: StudioCompany[] };
}

interface Targets {
  query: 'company_id' | 'store_id';
  reply: { data: TargetSet };
}

interface Codes {
  sent: { company_id: number; store_id: number; target_ids: string[] };
  reply: { data: Target[] };
}

export type StudioCompany = CompanyChoice<OutletState>;

export interface TableFacts {
  name: string;
  code: string;
  area: string;
  active: boolean;
}

export interface Logos {
  company?: { url: string } | null;
  outlet?: { url: string } | null;
}

/** What an outlet has codes for. */
export interface TargetSet {
  company: { id: number; name: string };
  outlet: { id: number; name: string };
  outlet_target: { id: string };
  tables: { id: string; table: TableFacts }[];
  logos: Logos;
  warnings: string[];
}

/** One of them, with its code. */
export interface Target {
  id: string;
  company: { name: string };
  outlet: { name: string };
  table: TableFacts | null;
  /** What the code opens. */
  url: string;
  /** Modules on each side, and row by row whether each is dark. */
  matrix: { size: number; data: (boolean | number)[] };
  logos: Logos;
}
