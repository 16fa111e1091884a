import type { CompanyChoice } from './companies';

/** Failures of the service that people at an outlet notice. */
export interface OutletErrorRequests {
  'GET /api/zorim/outlet-errors/companies': { reply: { data: CompanyChoice[] } };
  'GET /api/zorim/outlet-errors': {
    /** `range` is "1h", "24h" or "7d". */
    query: 'company_id' | 'store_id' | 'range';
    reply: { data: ErrorsReply };
  };
}

/** Failures of one kind, explained; the technical facts are those of the latest. */
export interface ErrorGroup {
  title: string;
  occurrences: number;
  first_seen: number;
  last_seen: number;
  meaning: string;
  next_step: string;
  technical: {
    code: string;
    method: string;
    path: string;
    status: number;
    request_id: string;
    account?: string | null;
    message?: string | null;
    file?: string | null;
    line?: number | null;
  };
}

export interface ErrorsReply {
  outlets: { name: string; recorded_failures: number; errors: ErrorGroup[] }[];
  /** Of the company, but of no outlet that could be told. */
  unassigned: ErrorGroup[];
  unassigned_failures: number;
  coverage: string;
  limited: boolean;
  inspected_limit: number;
  observed_time: number;
}
