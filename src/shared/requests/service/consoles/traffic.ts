/** Who uses the service, now and over a time. */
export interface TrafficRequests {
  'GET /api/zorim/live': { reply: { data: LiveReply } };
  'GET /api/zorim/analytics': {
    /** "1h", "24h", "7d" or "30d". */
    query: 'range';
    /**
     * The reply doesn't repeat the range, so the page itself must remember which choice an answer
     * belongs to.
     */
    reply: { data: AnalyticsReply };
  };
}

export interface LiveReply {
  /**
   * These have an elapsed time and no status code, unlike the entries in `recent`.
   */
  active: { method: string; path: string; elapsed_ms: number; ip_address?: string; user_name?: string | null }[];
  ips: {
    ip_address: string;
    region_code?: string | null;
    region_name?: string | null;
    request_count: number;
    endpoint_count: number;
    failures: number;
    last_seen_time: number;
  }[];
  users: {
    user_name: string;
    company_id?: number | null;
    request_count: number;
    failures: number;
    latest_path: string;
    last_seen_time: number;
  }[];
  /**
   * One row can stand for several sessions, hence a count and the times at both ends.
   */
  sessions: {
    user_name: string;
    email: string;
    role: string;
    company_id?: number | null;
    session_count: number;
    first_session_time?: number | null;
    latest_expiry?: number | null;
  }[];
  recent: {
    start_time: number;
    status_code: number;
    method: string;
    path: string;
    user_name?: string | null;
    ip_address?: string;
  }[];
}

export interface AnalyticsReply {
  overview: {
    requests: number;
    landing_views: number;
    unique_ips: number;
    failures: number;
    api_requests: number;
    unique_users: number;
    average_ms: number;
    slowest_ms: number;
  };
  timeline: Bucket[];
  regions: Region[];
  devices: { device: string; requests: number }[];
  statuses: { status_group: string; requests: number }[];
  landing_pages: { path: string; views: number }[];
  endpoints: {
    method: string;
    path: string;
    requests: number;
    failures: number;
    /**
     * Weigh by `requests` when combining rows: 10 at 100 ms and 30 at 200 ms average 175 ms, not
     * 150.
     */
    average_ms: number;
    slowest_ms: number;
  }[];
}

/**
 * A failure rate is `failures` over `requests`, as 5 of 200 is 2.5%; with no requests, that
 * division gives NaN.
 */
interface Bucket {
  bucket_time: number;
  requests: number;
  failures: number;
  landing_views: number;
}

/**
 * Every place name may be missing or null, so a row can have nothing but its count to show.
 */
interface Region {
  city_name?: string | null;
  region_name?: string | null;
  region_code?: string | null;
  requests: number;
}
