import { isRefusal } from '../requests/refusal';

type Save<Result> = (form: HTMLFormElement) => Promise<Result>;

interface ShownOnceClosed<Result> {
  saver: (form: HTMLFormElement) => Save<Result>;
  onClose: () => void;
}

/**
 * The `saver` of a form, when the page below it doesn't hear of what it has made: without an answer it may be there all the
 * same, and whoever closes the form to look finds it, because `show` reads the page anew.
 */
export function shownOnceClosed<Result>(
  saver: (form: HTMLFormElement) => Save<Result>,
  show: () => unknown,
): ShownOnceClosed<Result> {
  let isUnheard = false;
  return {
    saver(form) {
      const save = saver(form);
      return async typed => {
        try {
          const saved = await save(typed);
          isUnheard = false;
          return saved;
        } catch (failure) {
          isUnheard ||= !isRefusal(failure);
          throw failure;
        }
      };
    },
    onClose() {
      // What was there stays when it can't be read.
      if (isUnheard) void (async () => show())().catch(() => undefined);
    },
  };
}
