/*
 * Fetches pictures ahead and remembers the addresses that answered, not the images themselves.
 */
import { deviceRecord } from '../../device-record';

const kept = deviceRecord<string[]>('pictures', []);

/** Pictures of the catalog that the app keeps for later. */
export const pictures = {
  getImageCacheStatus: async () => ({ entries: (await kept.read()).length, pending: 0 }),
  async prefetchImages({ urls }: { urls: string[] }) {
    // A failed fetch becomes undefined instead of ending the others. Replies keep the order of
    // `urls`, so of three addresses with one 404, two are kept and `failed` is 1.
    const replies = await Promise.all(urls.map(url => fetch(url).catch(() => undefined)));
    const loaded = urls.filter((_url, index) => replies[index]?.ok);
    await kept.change(before => [...new Set([...before, ...loaded])]);
    return { failed: urls.length - loaded.length };
  },
  async clearImageCache() {
    await kept.change(() => []);
    return { entries: 0, pending: 0 };
  },
};
