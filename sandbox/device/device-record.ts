/** Something that the tablet remembers. Every page of the browser reads the same and hears of changes. */
export interface DeviceRecord<Value> {
  read(): Promise<Value>;
  /** Reads and writes in one step, so that two pages never overwrite each other. */
  change(next: (value: Value) => Value): Promise<void>;
  /** Calls with each value that another page writes. */
  follow(listener: (value: Value) => void): void;
}

const DATABASE = 'sandbox-device';
const STORE = 'records';
let opening: Promise<IDBDatabase> | undefined;

export function deviceRecord<Value>(name: string, initial: Value): DeviceRecord<Value> {
  const read = () =>
    inStore<Value>('readonly', (store, done) => {
      const found = store.get(name);
      found.onsuccess = () => done(found.result ?? initial);
    });
  return {
    read,
    async change(next) {
      await inStore<void>('readwrite', (store, done) => {
        const found = store.get(name);
        found.onsuccess = () => done(void store.put(next(found.result ?? initial), name));
      });
      tell(name);
    },
    follow: listener => onNews(name, async () => listener(await read())),
  };
}

/** Lets the browser's other pages know that something has changed. */
export function tell(name: string): void {
  const channel = new BroadcastChannel(DATABASE);
  channel.postMessage(name);
  channel.close();
}

export function onNews(name: string, listener: () => void): void {
  new BroadcastChannel(DATABASE).addEventListener('message', ({ data }) => data === name && listener());
}

async function inStore<Result>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore, done: (result: Result) => void) => void,
): Promise<Result> {
  opening ??= open();
  const transaction = (await opening).transaction(STORE, mode);
  return new Promise((resolve, reject) => {
    let result: Result;
    transaction.oncomplete = () => resolve(result);
    transaction.onabort = () => reject(transaction.error ?? new Error('The tablet could not store this.'));
    work(transaction.objectStore(STORE), value => {
      result = value;
    });
  });
}

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
