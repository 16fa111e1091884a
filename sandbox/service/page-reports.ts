import { encode } from '../../src/offline/lite/pos-page-report';
import type { Service } from './service';

const KIND = 'page-report';

/** Registers say which page they show; only the last one counts. */
export function keepPageReport({ values, now }: Service, session: number, page: unknown): void {
  const report = encode(page, now());
  if (report) values.set(KIND, session, report);
}

export function pageReportOf({ values }: Service, session: number): string | undefined {
  return values.get<string>(KIND, session);
}
