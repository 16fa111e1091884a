import { redraw } from '../../shared/page/redraw';
import { BASE, transferRequest } from './request';

/** A line of a log. */
export interface LogRow {
  at: number;
  message: string;
  bad?: boolean;
}

/** One for each page, as long as that lives. Logs begin with their newest row. */
export const panel = {
  allowed: false,
  /** The service holds a transfer key. */
  configured: false,
  maxBytes: null as number | null,
  busy: false,
  /** Read ahead of each piece. */
  paused: false,
  uploadLog: [] as LogRow[],
  exportLog: [] as LogRow[],
  uploadDone: 0,
  uploadTotal: 0,
  /** Whose log `exportLog` is. */
  exportId: null as string | null,
};

const LONGEST_LOG = 200;

export function element<Found extends HTMLElement = HTMLElement>(id: string): Found {
  return document.getElementById(id) as Found;
}

/** The panel's own line, for what goes on and what went wrong. */
export function tell(text: string, isFailure = false): void {
  const line = element('transfer-message');
  line.textContent = text;
  line.classList.toggle('transfer-error', isFailure);
}

export function request<Data>(path: string, body?: object | Blob): Promise<Data> {
  return transferRequest<Data>(tell, path, body);
}

/** Nothing is told twice in a row. */
export function withRow(log: LogRow[], message: string, bad = false): LogRow[] {
  if (!message || log[0]?.message === message) return log;
  return [{ at: Date.now(), message, bad }, ...log].slice(0, LONGEST_LOG);
}

export function logUpload(message: string, bad?: boolean): void {
  panel.uploadLog = withRow(panel.uploadLog, message, bad);
}

/** Rows that the service noted itself, of which some are here already. */
export function mergeLog(rows: readonly LogRow[]): void {
  const { uploadLog } = panel;
  const isNew = ({ at, message }: LogRow) =>
    !!message && !uploadLog.some(row => row.at === at && row.message === message);
  panel.uploadLog = [...rows.filter(isNew), ...uploadLog].slice(0, LONGEST_LOG);
}

export interface Report {
  label: string;
  status: string;
  note: string;
  event?: string;
  done?: number | undefined;
  total?: number | undefined;
}

/** How far it is, in the meter above the log. */
export function report({ label, status, note, event = '', done = 0, total = 0 }: Report): void {
  logUpload(event, status === 'failed');
  const progress = globalThis.KuvoMigrationProgress;
  if (progress)
    redraw(
      element('transfer-activity'),
      progress.transfer(label, { status, note, done, total, logs: panel.uploadLog }),
    );
}

export function reportUpload(status: string, note: string, event?: string): void {
  const { uploadDone: done, uploadTotal: total } = panel;
  report({ label: 'Upload package', status, note, done, total, ...(event && { event }) });
}

export function showBar(percent: number): void {
  const bar = element<HTMLProgressElement>('transfer-progress');
  bar.hidden = false;
  bar.value = percent;
}

export function showLogLink(uploadId: string): void {
  const link = element<HTMLAnchorElement>('transfer-log-link');
  link.href = `${BASE}/uploads/${encodeURIComponent(uploadId)}/log.txt`;
  link.hidden = false;
}

export function updateControls(): void {
  const { configured, busy, paused } = panel;
  const chooser = element<HTMLInputElement>('transfer-file');
  chooser.disabled = busy;
  element<HTMLButtonElement>('transfer-upload').disabled = busy || !configured || !chooser.files?.length;
  element('transfer-stop').hidden = !busy;
  element<HTMLButtonElement>('transfer-stop').disabled = paused;
}

export function megabytes(bytes: number): string {
  return (bytes / 1024 / 1024).toFixed(1);
}

export function gibibytes(bytes: number): string {
  return (bytes / 1024 ** 3).toLocaleString();
}
