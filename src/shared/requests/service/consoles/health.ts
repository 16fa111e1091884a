/**
 * Types the console's one read of the service's condition: a request without a query, answered by
 * a single snapshot of process, machine, recent traffic, database and runtime events.
 */
export interface HealthRequests {
  'GET /api/zorim/health': { reply: { data: HealthReply } };
}

/** How the service was doing at one moment. Sizes are in bytes, times in milliseconds. */
export interface HealthReply {
  state: string;
  app_name: string;
  generated_time: number;
  environment: string;
  server: {
    hostname: string;
    /**
     * Seconds, unlike the fields in `_ms`: 90 here is a minute and a half.
     */
    uptime_seconds: number;
    node_version: string;
    platform: string;
    architecture: string;
    pid: number;
    cpu_percent: number;
    cpu_count: number;
    load_average: number[];
    active_handles?: number;
    active_requests: number;
  };
  recent_5m: {
    requests: number;
    average_ms: number;
    failures: number;
    slowest_ms: number;
    /** Those that count against the server. */
    server_failures: number;
  };
  memory: {
    heap_used: number;
    heap_limit: number;
    system_total: number;
    system_free: number;
    rss: number;
    external: number;
  };
  /**
   * Percentiles of the delay: a `p95_ms` of 20 means that 95 of 100 samples took 20 ms or less.
   */
  event_loop: { mean_ms: number; p50_ms: number; p95_ms: number; p99_ms: number; max_ms: number };
  database: {
    ok: boolean;
    quick_check?: string;
    quick_check_status?: string;
    response_ms: number;
    path?: string;
    error?: string;
    sqlite_version?: string;
    journal_mode?: string;
    size_bytes: number;
    wal_size_bytes: number;
    page_count: number;
  };
  /**
   * `details` has no fixed shape, so a reader must narrow it before use.
   */
  runtime_events: { level: string; message: string; details?: unknown; time: number }[];
}
