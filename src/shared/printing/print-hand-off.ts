/**
 * What the register and the receipt page hand to each other: an address, data that waits in local storage until the
 * page takes it, and one message back.
 */
export interface ReceiptRequest {
  orderId: number;
  type: string;
  lineIds?: readonly (number | string)[] | undefined;
  /** The print plan that the document is for. */
  routeId?: string | null | undefined;
  /** Print data and a kitchen selection that were staged under these tokens. */
  offlineToken?: string | undefined;
  selectionToken?: string | undefined;
  /** Prints on this register's own kitchen printer. */
  registerKitchen?: boolean | undefined;
  /** The kitchen's ticket has this number, as the order had none of the service yet. */
  kitchenNumber?: string | undefined;
  /** Prints as soon as the document shows. */
  autoprint?: boolean | undefined;
  /** Asks for a reply to the parent window. */
  printToken?: string | undefined;
}

/** How a print ended. */
export interface PrintReply {
  printToken: string;
  /** What went wrong, or null. */
  error: string | null;
}

export const PREVIEW_READY = 'nalvo-print-preview-ready';
export const PREVIEW_DATA = 'nalvo-print-preview';
export const PREVIEW_CLOSE = 'nalvo-receipt-preview-close';

const PREFIXES = { data: 'nalvo.offline-print.', selection: 'nalvo.print-selection.' };

type StagedPart = keyof typeof PREFIXES;

export function receiptPageAddress({ orderId, type, ...request }: ReceiptRequest): string {
  const parts: [name: string, value: string | null | undefined | false][] = [
    ['line_ids', request.lineIds?.map(Number).join()],
    ['route_id', encodeURIComponent(request.routeId ?? '')],
    ['offline_token', encodeURIComponent(request.offlineToken ?? '')],
    ['selection_token', encodeURIComponent(request.selectionToken ?? '')],
    ['register_kitchen', request.registerKitchen && '1'],
    ['kitchen_number', encodeURIComponent(request.kitchenNumber ?? '')],
    ['autoprint', request.autoprint && '1'],
    ['printToken', encodeURIComponent(request.printToken ?? '')],
  ];
  const more = parts.filter(([, value]) => value).map(([name, value]) => `&${name}=${value}`);
  return `/receipt.html?order=${Number(orderId)}&type=${encodeURIComponent(type)}${more.join('')}`;
}

/** Leaves something for the receipt page; fails when the storage is full. */
export function stage(part: StagedPart, token: string, value: object): void {
  localStorage.setItem(PREFIXES[part] + token, JSON.stringify(value));
}

/** Takes it, which works once. */
export function takeStaged(part: StagedPart, token: string): string | null {
  const text = localStorage.getItem(PREFIXES[part] + token);
  localStorage.removeItem(PREFIXES[part] + token);
  return text;
}

/** Removes what nobody took: it names guests and where they live. */
export function dropStaged(token: string): void {
  for (const prefix of Object.values(PREFIXES)) {
    try {
      localStorage.removeItem(prefix + token);
    } catch {}
  }
}
