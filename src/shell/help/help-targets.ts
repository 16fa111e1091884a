const EXPLAINABLE = [
  'button:not(:disabled)',
  'a[href]',
  'input:not(:disabled):not([type="hidden"])',
  'select:not(:disabled)',
  'textarea:not(:disabled)',
  'summary',
  '[role="button"]',
  '[tabindex]:not([tabindex="-1"])',
].join();

const LONGEST_TITLE = 100;

/** The control at or around a node that help can explain. The sales figures and the rows of lists explain themselves. */
export function helpControl(node: EventTarget | null): HTMLElement | null {
  const control = node instanceof Element ? node.closest<HTMLElement>(EXPLAINABLE) : null;
  return control?.matches('tr') || control?.closest('[data-sales-metric-help]') ? null : control;
}

/** A text in one short line, as a title. */
export function compactText(value: unknown, fallback = 'Control'): string {
  const line = String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim();
  return (line || fallback).slice(0, LONGEST_TITLE);
}
