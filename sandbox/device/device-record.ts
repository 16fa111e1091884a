import { deviceDatabase } from './device-database';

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

const CHANNEL = 'sandbox-device';

export function deviceRecord<Value>(name: string, initial: Value): DeviceRecord<Value> {
  const read = async () => (await readEntry<Value>(name)) ?? structuredClone(initial);
  async function write<Result>(work: (value: Value) => [next: Value, result: Result]): Promise<Result> {
    const { store, done } = (await deviceDatabase()).transaction('records', 'readwrite');
    const found = ((await store.get(name)) as Value | undefined) ?? structuredClone(initial);
    const [next, result] = work(found);
    await Promise.all([store.put(next, name), done]);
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
export async function readEntry<Value>(key: string): Promise<Value | undefined> {
  return (await (await deviceDatabase()).get('records', key)) as Value | undefined;
}

export async function writeEntry(key: string, value: unknown): Promise<void> {
  await (await deviceDatabase()).put('records', value, key);
}

/** All whose keys begin like this, in the order of their keys. */
export async function readEntries<Value>(prefix: string): Promise<Value[]> {
  return (await (await deviceDatabase()).getAll('records', beginningWith(prefix))) as Value[];
}

export async function removeEntries(prefix: string): Promise<void> {
  await (await deviceDatabase()).delete('records', beginningWith(prefix));
}

function beginningWith(prefix: string): IDBKeyRange {
  return IDBKeyRange.bound(prefix, `${prefix}\uffff`);
}

/** Lets the browser's other pages know that something has changed. */
export function tell(name: string): void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage(name);
  channel.close();
}

export function onNews(name: string, listener: () => void): void {
  new BroadcastChannel(CHANNEL).addEventListener('message', ({ data }) => data === name && listener());
}
