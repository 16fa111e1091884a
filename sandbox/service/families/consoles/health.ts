/*
 * Reports the state of the process, its recent requests and its database in one reply. The event
 * loop monitor, the CPU reading and the result of the database check live as long as the family
 * does and are shared by its requests, so some figures depend on when somebody last asked. The
 * rest is read afresh from the log, the database and the operating system.
 */
import { existsSync, statSync } from 'node:fs';
import { arch, cpus, freemem, hostname, loadavg, platform, totalmem } from 'node:os';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { getHeapStatistics } from 'node:v8';
import type { HealthReply } from '../../../../src/shared/requests/service/consoles/health';
import type { LoggedRequest } from '../../request-log';
import { type Family, newRoutes, type Service } from '../../service';

const MINUTES_5 = 5 * 60_000;
const DAY = 24 * 3_600_000;
const RESOLUTION = 10;
/** One failure can be a single broken request. */
const FAILURES_THAT_COUNT = 3;

/** How the sandbox itself is doing, as its operators see it. */
export const health: Family = service => {
  // Starts measuring when the family is built, so the first request already has figures to show.
  const delay = monitorEventLoopDelay({ resolution: RESOLUTION });
  delay.enable();
  let measuredSince = service.now();
  let cpu = { time: service.now(), used: process.cpuUsage() };
  let quickCheck = 'pending';

  const eventLoop = () => {
    // The monitor reports nanoseconds and includes its own interval, so 12,500,000 becomes 12.5
    // and then 2.5 ms. Without samples the mean is NaN, which counts as 0.
    const ms = (nanoseconds: number) => Math.max(0, (nanoseconds || 0) / 1e6 - RESOLUTION);
    const figures = {
      mean_ms: ms(delay.mean),
      p50_ms: ms(delay.percentile(50)),
      p95_ms: ms(delay.percentile(95)),
      p99_ms: ms(delay.percentile(99)),
      max_ms: ms(delay.max),
    };
    // Resets only after the figures are taken, and only when somebody asks. After a quiet hour the
    // first reply therefore still covers that whole hour.
    if (service.now() - measuredSince > MINUTES_5) {
      delay.reset();
      measuredSince = service.now();
    }
    return figures;
  };
  const cpuPercent = () => {
    // Measures since the previous call, or since the family was built. Usage is in microseconds
    // and time in milliseconds, so dividing by 10 gives percent: 500,000 over 1000 ms is 50.
    // Several busy threads can bring it above 100. At least 1 ms is assumed, so two quick calls do
    // not divide by zero.
    const { user, system } = process.cpuUsage(cpu.used);
    const passed = Math.max(1, service.now() - cpu.time);
    cpu = { time: service.now(), used: process.cpuUsage() };
    return (user + system) / 10 / passed;
  };

  return newRoutes().get('/api/zorim/health', () => {
    const recent = recentRequests(service);
    const event_loop = eventLoop();
    const database = databaseState(service, quickCheck);
    // The check runs after this request's work, so the first reply says "pending". If it throws,
    // the state stays pending and the next request tries again; once there is a result, it is
    // kept.
    if (quickCheck === 'pending')
      setImmediate(() => {
        // The database may have been closed meanwhile.
        try {
          quickCheck = String(service.records.query('SELECT quick_check FROM pragma_quick_check', {})[0]?.quick_check);
        } catch {}
      });
    // A pending check counts as well. Three answers of 500 or above within five minutes are enough
    // for "degraded", as is a p99 delay of 250 ms.
    const isWell = database.ok && recent.server_failures < FAILURES_THAT_COUNT && event_loop.p99_ms < 250;
    const { heapUsed, rss, external } = process.memoryUsage();
    const data = {
      state: isWell ? 'healthy' : 'degraded',
      app_name: 'Kuvo Cloud',
      generated_time: service.now(),
      environment: 'sandbox',
      server: {
        hostname: hostname(),
        uptime_seconds: process.uptime(),
        node_version: process.version,
        platform: platform(),
        architecture: arch(),
        pid: process.pid,
        cpu_percent: cpuPercent(),
        cpu_count: cpus().length,
        load_average: loadavg(),
        active_handles: process.getActiveResourcesInfo().length,
        active_requests: 1,
      },
      recent_5m: recent,
      memory: {
        heap_used: heapUsed,
        heap_limit: getHeapStatistics().heap_size_limit,
        system_total: totalmem(),
        system_free: freemem(),
        rss,
        external,
      },
      event_loop,
      database,
      runtime_events: runtimeEvents(service),
    };
    return { data };
  });
};

function recentRequests({ records, now }: Service): HealthReply['recent_5m'] {
  const sql = `SELECT count(*) AS requests, coalesce(avg(body ->> 'duration_ms'), 0) AS average_ms,
      count(*) FILTER (WHERE body ->> 'status_code' >= 400) AS failures,
      count(*) FILTER (WHERE body ->> 'status_code' >= 500) AS server_failures,
      coalesce(max(body ->> 'duration_ms'), 0) AS slowest_ms
    FROM request_log WHERE body ->> 'start_time' >= @since`;
  // Totals without GROUP BY give one row even when nothing was logged, so the first row is there.
  return records.query<HealthReply['recent_5m']>(sql, { since: now() - MINUTES_5 })[0]!;
}

type DatabaseFile = Pick<HealthReply['database'], 'sqlite_version' | 'journal_mode' | 'page_count'> & {
  page_size: number;
  file: string;
};

function databaseState({ records }: Service, quick_check: string): HealthReply['database'] {
  const started = performance.now();
  const sql = `SELECT sqlite_version() AS sqlite_version, page_count, page_size, journal_mode, file
    FROM pragma_page_count, pragma_page_size, pragma_journal_mode, pragma_database_list WHERE name = 'main'`;
  // Page size and file are taken out because the reply does not carry them under these names; they
  // serve the size and the paths below.
  const { page_size, file, ...state } = records.query<DatabaseFile>(sql, {})[0]!;
  const log = `${file}-wal`;
  return {
    ...state,
    ok: quick_check === 'pending' || quick_check === 'ok',
    quick_check,
    response_ms: performance.now() - started,
    path: file || 'in memory',
    size_bytes: state.page_count * page_size,
    wal_size_bytes: file && existsSync(log) ? statSync(log).size : 0,
  };
}

function runtimeEvents({ records, now }: Service): HealthReply['runtime_events'] {
  const failed = records.list<LoggedRequest>('request-log', {
    where: { status_code: { from: 500 }, start_time: { from: now() - DAY } },
    sort: '-start_time',
    limit: 20,
  });
  // Uptime is in seconds and the clock in milliseconds, hence the factor of 1000.
  const started = { level: 'info', message: 'Service started', time: now() - process.uptime() * 1000 };
  const failures = failed.map(({ method, path, status_code: status, error_code: code, duration_ms, start_time }) => ({
    level: 'error',
    message: `${method} ${path} failed`,
    details: { status, code, duration_ms },
    time: start_time,
  }));
  // Newest first, so the start of the service falls into its place among the failures, of which at
  // most 20 from the last day are shown.
  return [started, ...failures].sort((one, other) => other.time - one.time);
}
