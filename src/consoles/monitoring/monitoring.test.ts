/*
 * Checks the pure functions of the monitoring console: scores and verdicts from a health reply,
 * query parameters of the log filters, and markup of the log and the traffic figures. Each test
 * passes plain objects in and compares the returned number or text, so no page and no server is
 * needed. Markup is matched by short patterns that pin the values shown and leave the rest of the
 * layout free.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { HealthReply } from '../../shared/requests/service/consoles/health';
import { barChart, overviewFigures, timeline } from './analytics';
import { eventLoopVerdict, healthScore } from './health-score';
import { logDetail } from './request-log-sheet';
import { logParameters, logTable } from './request-logs';

describe('health of the service', () => {
  // Holds just the fields that these cases need, hence the cast. The heap limit is 100, so the
  // last argument reads as a percentage.
  const reply = (ok: boolean, p99_ms: number, server_failures: number, requests: number, heap_used: number) =>
    ({
      database: { ok },
      event_loop: { p99_ms },
      recent_5m: { server_failures, requests },
      memory: { heap_used, heap_limit: 100 },
    }) as HealthReply;

  test('what is wrong costs points, from its limit on', () => {
    // The pairs sit on both sides of a limit: 20 failures in 100 requests leave 92 points, and 21
    // leave 80. The second case has everything wrong at once and ends at 0.
    const cases: [HealthReply, number][] = [
      [reply(true, 99, 0, 30, 50), 100],
      [reply(false, 300, 9, 30, 90), 0],
      [reply(true, 100, 0, 0, 85), 90],
      [reply(true, 250, 0, 0, 86), 60],
      [reply(true, 0, 5, 100, 0), 100],
      [reply(true, 0, 20, 100, 0), 92],
      [reply(true, 0, 21, 100, 0), 80],
    ];
    for (const [health, score] of cases) assert.equal(healthScore(health), score);
    // A limit belongs to the slower verdict: 100 ms is WATCH already, and 250 ms is SLOW.
    assert.deepEqual([99, 100, 249, 250].map(eventLoopVerdict), ['FAST', 'WATCH', 'WATCH', 'SLOW']);
  });
});

describe('the request log', () => {
  test('only filters that say something are sent, times in epoch milliseconds', () => {
    // Read in the zone of the machine, as the code under test does, so that the test passes in any
    // zone.
    const midnight = String(new Date('2025-01-01T00:00').getTime());
    const entries: [string, string][] = [
      ['search', ''],
      ['method', 'POST'],
      ['failure', 'on'],
      ['from', '2025-01-01T00:00'],
    ];
    assert.equal(String(logParameters(entries, 3)), `page=3&limit=50&method=POST&failure=true&from=${midnight}`);
    assert.equal(String(logParameters([], 1)), 'page=1&limit=50');
  });

  test('a failure names where it happened, or else its code', () => {
    // The angle brackets in the path show below that text from a request is escaped in the table.
    const row = { id: 1, start_time: 1, status_code: 404, method: 'GET', path: '/<x>', duration_ms: 1 };
    const text = (more: object) => logTable([{ ...row, ...more }]);
    assert.match(text({ error_function: 'pay', error_line: 7, error_code: 'X' }), />pay · L7</);
    assert.match(text({ error_code: 'GONE' }), /class="failure".*&lt;x&gt;.*>GONE</s);
    assert.doesNotMatch(text({ status_code: 302 }), /class="failure"/);
    const detail = logDetail({ ...row, request_id: 'r', error_line: 7 });
    // A line without a column is shown with column 0.
    assert.match(detail, />7:0</);
    assert.doesNotMatch(detail, /Full stack trace|Source context|Error message/);
  });
});

describe('traffic', () => {
  test('the timeline has at most eight labels, and its bars one scale', () => {
    // Only the first bucket has traffic: 4 requests, 1 of them failed.
    const buckets = Array.from({ length: 20 }, (_, index) => {
      return { bucket_time: index + 1, requests: index ? 0 : 4, failures: index ? 0 : 1, landing_views: 0 };
    });
    const labels = (count: number) => timeline(buckets.slice(0, count)).match(/<small>\d/g)?.length;
    // Labelling each third of 20 buckets gives the indexes 0, 3, … 18, which makes seven labels;
    // eight buckets keep one each.
    assert.deepEqual([labels(20), labels(8)], [7, 8]);
    const heights = [...timeline(buckets).matchAll(/height:([\d.]+)%/g)].slice(0, 4).map(([, height]) => height);
    // Both kinds of bar are measured against the 4 requests, so 1 failure is 25% high. Empty bars
    // keep a height of 1%.
    assert.deepEqual(heights, ['100', '25', '1', '1']);
  });

  test('shares are of all requests, and what has no name is unknown', () => {
    const overview = {
      landing_views: 0,
      unique_ips: 0,
      api_requests: 0,
      unique_users: 0,
      average_ms: 0,
      slowest_ms: 0,
    };
    assert.match(overviewFigures({ ...overview, requests: 3, failures: 1 }), />33.33%</);
    // Without requests the share is 0%, not the result of a division by zero.
    assert.match(overviewFigures({ ...overview, requests: 0, failures: 0 }), />0%</);
    assert.match(barChart([{ region: '', requests: 2 }], 'region', 'requests'), />Unknown<.*width:100%/);
  });
});
