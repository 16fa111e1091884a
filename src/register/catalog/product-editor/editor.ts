import type { CartLine, CartTopping, Item, Option, Variant } from '../../../shared/records';
import { noteOwner } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import type { ItemChoices } from '../item-choices';

/** The panel of an editor in the catalog, with what closing it needs. */
export interface EditorPanel extends HTMLElement {
  /** Undoes what the editor did to its surroundings. */
  cleanUp?(): void;
  /** Had the focus before. */
  openedFrom?: Element | null;
  /** How far the catalog was scrolled before. */
  scrolled?: number;
}

/** An open product editor. */
export interface Editor {
  readonly panel: EditorPanel;
  readonly form: HTMLFormElement;
  readonly item: Item;
  readonly choices: ItemChoices;
  /** The ticket line that is edited; none for a new one. */
  readonly line: CartLine | null;
  /** The draft still belongs to the ticket that it was begun for. */
  readonly isCurrent: () => boolean;
  /** A unit price before toppings, for this order only. */
  priceOverride: number | undefined;
  priceApprovalToken: string | undefined;
  /** A price is being approved or saved. */
  saving: boolean;
  committed: boolean;
}

/** Remembers the ticket that a draft is for. */
export function noteTicket(panel: Element, line: CartLine | null): () => boolean {
  const { cart, editingOrderId } = state;
  const sameOwner = noteOwner();
  return () =>
    panel.isConnected &&
    sameOwner() &&
    state.cart === cart &&
    state.editingOrderId === editingOrderId &&
    (!line || cart.includes(line));
}

/** Puts a finished line on the ticket, in the place of the one that was edited. */
export function placeLine(line: CartLine, edited: CartLine | null): void {
  if (edited) state.cart.splice(state.cart.indexOf(edited), 1, line);
  else state.cart.push(line);
}

export interface Selection {
  option: Option | undefined;
  variants: Variant[];
  toppings: CartTopping[];
}

/** What is chosen in the form now. */
export function readSelection({ form, choices }: Editor): Selection {
  const ticked = (kind: string) =>
    [...form.querySelectorAll<HTMLInputElement>(`[${kind}]`)].filter(box => box.checked).map(box => Number(box.value));
  const optionId = Number((form.elements.namedItem('option_id') as HTMLInputElement | null)?.value);
  const variantIds = ticked('data-variant');
  const toppingIds = ticked('data-topping');
  return {
    option: choices.options.find(({ id }) => Number(id) === optionId),
    variants: choices.variants.filter(({ id }) => variantIds.includes(Number(id))),
    toppings: choices.toppings
      .filter(({ id }) => toppingIds.includes(Number(id)))
      .map(({ id, name, price }) => ({ topping_id: Number(id), name, price: Number(price) || 0, quantity: 1 })),
  };
}

export function field(form: HTMLFormElement, name: string): HTMLInputElement {
  return form.elements.namedItem(name) as HTMLInputElement;
}

/** Parts that change, by the name in `data-part`. */
export function part<Found extends HTMLElement = HTMLElement>({ form }: Pick<Editor, 'form'>, name: string): Found {
  return form.querySelector<Found>(`[data-part="${name}"]`)!;
}
