import { type DesignInput, defaults } from './qr-design';

/** What a code opens, with the code itself as the service made it. */
export interface QrTarget {
  id: string | number;
  company: { name: string };
  outlet: { name: string };
  /** None for the outlet's own link. */
  table?: { name: string; code?: string | null } | null;
  matrix?: QrMatrix;
}

export interface QrMatrix {
  /** Modules on each side. */
  size: number;
  /** Row by row; what is true is dark. */
  data: readonly unknown[];
}

/** A text with the names of a card's target in place of {company}, {outlet}, {table} and {code}. */
export function interpolate(text = '', { company, outlet, table }: QrTarget): string {
  const names: Record<string, string | null | undefined> = {
    company: company.name,
    outlet: outlet.name,
    table: table?.name,
    code: table?.code,
  };
  return text.replace(/\{(company|outlet|table|code)\}/g, (_, name: string) => names[name] ?? '');
}

/** One name for one design of one target, whatever letters its names are written in. */
export function filename(target: QrTarget, design: DesignInput | undefined, format: string): string {
  const style = design?.style ?? defaults.style;
  const { company, outlet, table, id } = target;
  const name = [company.name, outlet.name, table?.name ?? 'online-outlet', table?.code ?? '', style, id]
    .join('-')
    .normalize('NFKD')
    .replace(/[^a-z\d]+/gi, '-')
    .replace(/^-|-$/g, '')
    .toLowerCase()
    .slice(0, 170);
  return `${name || 'kuvo-qr'}.${format === 'jpeg' ? 'jpg' : 'png'}`;
}
