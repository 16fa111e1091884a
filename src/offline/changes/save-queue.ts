import { state } from '../../shell/state';

/** Saves changes one after the other, whatever becomes of those before: the device numbers them as it gets them. */
export function queueMutationSave<Result>(work: () => Promise<Result>): Promise<Result> {
  const { offlineMode } = state;
  const result = (offlineMode.mutationSaveQueue ?? Promise.resolve()).then(work);
  offlineMode.mutationSaveQueue = result.catch(() => undefined);
  return result;
}
