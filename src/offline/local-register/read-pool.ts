import { api } from '../../shell/request/request';

const AT_ONCE = 2;
const GIVE_UP_AFTER_MS = 15_000;

export type Progress = (done: number, total: number) => void;

/** Asks the service itself, in the background, whatever the register works from. */
export async function readService<Data>(url: string, timeoutMs = GIVE_UP_AFTER_MS): Promise<Data> {
  return (await api<{ data: Data }>(url, { offlineReplay: true, backgroundRead: true, timeoutMs })).data;
}

/** Runs reads two at a time, so that the register keeps a connection for itself. The results are in the jobs' order. */
export async function localReadPool<Result>(
  jobs: readonly (() => Promise<Result>)[],
  progress?: Progress,
): Promise<Result[]> {
  const results: Result[] = [];
  let [next, done] = [0, 0];
  const lane = async () => {
    while (next < jobs.length) {
      const index = next++;
      results[index] = await jobs[index]!();
      progress?.(++done, jobs.length);
      await new Promise(later => setTimeout(later, 0));
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, lane));
  return results;
}

/** The same for addresses by name; what they bring stands under the same names. */
export async function readAll(urls: Record<string, string>, progress?: Progress): Promise<Record<string, unknown>> {
  const names = Object.keys(urls);
  const replies = await localReadPool(
    names.map(name => () => readService<unknown>(urls[name]!)),
    progress,
  );
  return Object.fromEntries(names.map((name, index) => [name, replies[index]]));
}
