/** Something that the tablet remembers. Every page of the browser reads the same and hears of changes. */
export interface DeviceRecord<Value> {
  read(): Promise<Value>;
  /** Reads and writes in one step, so that two pages never overwrite each other. */
  change(next: (value: Value) => Value): Promise<void>;
  /** The same for a value that is changed in place; answers what `work` does. A failure changes nothing. */
  edit<Result>(work: (value: Value) => Result): Promise<Result>;
  /** Calls with each new value, whoever writes it. */
  follow(listener: (value: Value) => void): void;
}

const DATABASE = 'sandbox-device';
const STORE = 'records';
let opening: Promise<IDBDatabase> | undefined;

export function deviceRecord<Value>(name: string, initial: Value): DeviceRecord<Value> {
  const read = async () => (await readEntry<Value>(name)) ?? structuredClone(initial);
  async function write<Result>(work: (value: Value) => [next: Value, result: Result]): Promise<Result> {
    const result = await inStore<Result>('readwrite', (store, done) => {
      const found = store.get(name);
      found.onsuccess = () =>
        done(() => {
          const [next, answer] = work(found.result ?? structuredClone(initial));
          store.put(next, name);
          return answer;
        });
    });
    tell(name);
    return result;
  }
  return {
    read,
    change: next => write(value => [next(value), undefined]),
    edit: work =>
      write(value => {
        const result = work(value);
        return [value, result];
      }),
    follow: listener => onNews(name, async () => listener(await read())),
  };
}

/** One value by its key, for what comes in many pieces. */
export function readEntry<Value>(key: string): Promise<Value | undefined> {
  return inStore<Value | undefined>('readonly', (store, done) => {
    const found = store.get(key);
    found.onsuccess = () => done(() => found.result);
  });
}

export function writeEntry(key: string, value: unknown): Promise<void> {
  return inStore<void>('readwrite', store => void store.put(value, key));
}

export function removeEntries(prefix: string): Promise<void> {
  return inStore<void>('readwrite', store => void store.delete(IDBKeyRange.bound(prefix, `${prefix}\uffff`)));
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

/** `done` takes what makes the result, so that its failure ends the transaction. */
async function inStore<Result>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore, done: (makeResult: () => Result) => void) => void,
): Promise<Result> {
  opening ??= open();
  const transaction = (await opening).transaction(STORE, mode);
  return new Promise((resolve, reject) => {
    let result: Result;
    let failure: unknown;
    transaction.oncomplete = () => resolve(result);
    transaction.onabort = () => reject(failure ?? transaction.error ?? new Error('The tablet could not store this.'));
    work(transaction.objectStore(STORE), makeResult => {
      try {
        result = makeResult();
      } catch (thrown) {
        failure = thrown;
        transaction.abort();
      }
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
