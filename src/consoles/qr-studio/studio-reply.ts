import type { QrTarget } from '../qr-artwork/qr-target';

export interface Company {
  id: number;
  name: string;
  outlets: { id: number; name: string; active: boolean }[];
}

export interface TableFacts {
  name: string;
  code: string;
  area: string;
  active: boolean;
}

export interface Logos {
  company?: { url: string } | null;
  outlet?: { url: string } | null;
}

/** What an outlet has codes for. */
export interface TargetSet {
  company: { id: number; name: string };
  outlet: { id: number; name: string };
  outlet_target: { id: string };
  tables: { id: string; table: TableFacts }[];
  logos: Logos;
  warnings: string[];
}

/** One of them, with its code. */
export interface Target extends QrTarget {
  id: string;
  table: TableFacts | null;
  /** What the code opens. */
  url: string;
  logos: Logos;
}
