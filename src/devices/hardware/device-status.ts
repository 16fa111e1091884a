import { $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

/** Tells at a configured printer how it is; nothing where it isn't on the screen. */
export function cashierHardwareSetDeviceStatus(
  printerId: string,
  text: string,
  tone: '' | 'checking' | 'success' | 'error' = '',
): void {
  const cell = $$('[data-hardware-status]').find(({ dataset }) => dataset['hardwareStatus'] === printerId);
  if (!cell) return;
  cell.textContent = tr(text);
  cell.dataset['tone'] = tone;
}

/** " · 12 ms", or nothing when nobody measured it. */
export function latencyText({ latencyMs, latency_ms }: { latencyMs?: number; latency_ms?: number }): string {
  const latency = latencyMs || latency_ms;
  return latency ? ` · ${latency} ms` : '';
}
