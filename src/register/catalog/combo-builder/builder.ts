import { draw, type Markup } from '../../../shared/page/html';
import type { PrintLabel } from '../../../shared/print-label';
import type { CartLine, Combo, ComboItem, ComboSelection } from '../../../shared/records';
import type { ComboModel } from './combo-model';
import type { ComboCatalog } from './component-choices';

export interface ComboBuilderOptions {
  /** The register's catalog area; the builder covers it. */
  container: HTMLElement;
  combo: Combo;
  catalog: ComboCatalog;
  /** The ticket line that is edited; none for a new one. */
  existing?: CartLine | null;
  /** Opens with this component's choices. */
  componentId?: number | null;

  onClose(): void;
  /** Takes the finished combo. False: it can't be taken, and the builder stays open. */
  onCommit(commit: ComboCommit): boolean | undefined;
  onRemove?(): unknown;

  notify(message: string, kind: 'error'): void;
  formatMoney(amount: number): string;
  available?(row: ComboItem): boolean;
  /** Asks for a price of this ticket only. */
  authorizePrice?(price: number): Promise<{ token?: string } | null | undefined>;
  priceForSelection?(selections: ComboSelection[]): number;
  /** The price without additions; only for callers without `priceForSelection`. */
  basePrice?: number;
}

/** The finished combo: what a ticket line takes over from the builder. */
export type ComboCommit = Pick<CartLine, 'priceOverride' | 'priceApprovalToken'> &
  Required<
    Pick<
      CartLine,
      | 'combo_selections'
      | 'variantName'
      | 'quantity'
      | 'unitPrice'
      | 'comboModifierDelta'
      | 'notes'
      | 'is_gift'
      | 'is_takeaway'
      | 'kitchen_hold'
    >
  >;

/** The panel, with what its host needs to close it. */
export interface ComboEditor extends HTMLElement {
  /** Unlocks what the panel had covered. */
  cleanUp(): void;
  /** Had the focus before. */
  openedFrom: Element | null;
}

/** One open builder. */
export interface Builder {
  readonly options: ComboBuilderOptions;
  readonly model: ComboModel;
  readonly editor: HTMLElement;
  /** The key of the group that is shown; empty for all. */
  filter: string;
  /** The component whose choices are open. */
  editing: number | null;
  /** How far the board was scrolled before. */
  scrolled: number;
  /** Print labels of the line and of the open component. */
  lineLabel: PrintLabel | null;
  componentLabel: PrintLabel | null;
  /** A price of this ticket only, and its approval. */
  priceOverride: number | undefined;
  priceApprovalToken: string | undefined;
  /** Waits for an approval or a removal. */
  busy: boolean;
  committed: boolean;
}

/** Of a memo with its print label. */
export const MEMO_LENGTH = 500;

/** Parts of the panel that change, by the name in `data-combo-part`. */
export function part<Found extends HTMLElement = HTMLElement>({ editor }: Builder, name: string): Found {
  return editor.querySelector<Found>(`[data-combo-part="${name}"]`)!;
}

/** Draws a part anew; the focus stays on the same control, or at least in the panel. */
export function redraw(builder: Builder, name: string, markup: Markup): void {
  const host = part(builder, name);
  const focused = host.contains(document.activeElement) ? (document.activeElement as HTMLElement) : null;
  draw(host, markup);
  if (!focused) return;
  const { comboAction, id } = focused.dataset;
  const again = host.querySelector<HTMLElement>(`[data-combo-action="${comboAction}"][data-id="${id}"]`);
  (again ?? builder.editor).focus({ preventScroll: true });
}

export function fail(builder: Builder, message: string): void {
  builder.options.notify(message, 'error');
}
