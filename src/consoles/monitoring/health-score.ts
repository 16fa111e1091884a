/*
 * Judges a health reply by fixed limits, as a score and as a word for the event loop. Both use the
 * same two limits in milliseconds, so a P99 of 180 costs 10 points and reads WATCH.
 */
import type { HealthReply } from '../../shared/requests/service/consoles/health';
import { percent } from '../shell/format';

const WATCH = 100;
const SLOW = 250;

/** From 0 to 100: what is wrong costs points. */
export function healthScore({ database, event_loop, recent_5m, memory }: HealthReply): number {
  let score = 100;
  if (!database.ok) score -= 55;
  if (event_loop.p99_ms >= SLOW) score -= 25;
  else if (event_loop.p99_ms >= WATCH) score -= 10;
  // Only server failures count, and no requests means no failures.
  const failed = recent_5m.requests ? recent_5m.server_failures / recent_5m.requests : 0;
  if (failed > 0.2) score -= 20;
  else if (failed > 0.05) score -= 8;
  if (percent(memory.heap_used, memory.heap_limit) > 85) score -= 15;
  // All costs together make 115, more than there is to lose.
  return Math.max(0, score);
}

export function eventLoopVerdict(p99: number): 'FAST' | 'WATCH' | 'SLOW' {
  if (p99 < WATCH) return 'FAST';
  return p99 < SLOW ? 'WATCH' : 'SLOW';
}
