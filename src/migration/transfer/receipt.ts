/** What a browser keeps of an upload, to go on with it after the page has closed. */
export interface TransferUploadReceipt {
  upload_id: string;
  name: string;
  bytes: number;
  /** When the file was last changed. */
  modified: number;
}

const key = () => `nalvo-migration-upload:${location.origin}`;

export function readReceipt(): TransferUploadReceipt | null {
  return readStored<TransferUploadReceipt>(localStorage, key());
}

export function keepReceipt(upload_id: string, { name, size: bytes, lastModified: modified }: File): void {
  const receipt: TransferUploadReceipt = { upload_id, name, bytes, modified };
  store(localStorage, key(), JSON.stringify(receipt));
}

/** The next package may be on its way already, and keeps its own. */
export function forgetReceipt(uploadId: string): void {
  if (readReceipt()?.upload_id === uploadId) store(localStorage, key(), null);
}

export function isReceiptOf({ name, bytes, modified }: TransferUploadReceipt, file: File): boolean {
  return name === file.name && bytes === file.size && modified === file.lastModified;
}

export function eventsKey(uploadId: string): string {
  return `${key()}:events:${uploadId}`;
}

export function readStored<Value>(storage: Storage, name: string): Value | null {
  try {
    return JSON.parse(storage.getItem(name) ?? 'null');
  } catch {
    return null;
  }
}

/** A browser that keeps nothing still uploads; only a closed page would begin anew. */
export function store(storage: Storage, name: string, text: string | null): void {
  try {
    if (text === null) storage.removeItem(name);
    else storage.setItem(name, text);
  } catch {}
}
