import { isInHand } from '../../shared/page/in-hand';
import { isFingerDown } from '../../shared/page/steady-list';
import { keepingFocus } from '../../shared/reports/report-screen';
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { toast, withBackofficeLoading } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { keptRead } from '../../shell/request/request-cache';

interface FiguresPage<Figures> {
  /** Under which the figures are kept. */
  key: string;
  read: (anew: boolean) => Promise<Figures>;
  show: (figures: Figures) => void;
}

const SOON_MS = 250;

/**
 * Opens a page that adds up money. Nobody tells the office of all that is sold, booked and repaid elsewhere: what it read
 * a moment ago stands there at once, and gives way to what the service has now.
 */
export async function showFigures<Figures>({ key, read, show }: FiguresPage<Figures>, force: boolean): Promise<void> {
  const isNewest = notePage();
  const isKept = !force && keptRead(key) !== undefined;
  const figures = await read(force);
  if (!isNewest()) return;
  show(figures);
  if (!isKept) return;

  const host = $('#main-content')!;
  const follow = (now: Figures) => {
    if (!isNewest()) return;
    if (isDialogOpen() || isFingerDown() || isChoosing(host)) setTimeout(follow, SOON_MS, now);
    else keepingPlace(host, () => show(now));
  };
  withBackofficeLoading(() => read(true)).then(
    now => JSON.stringify(now) === JSON.stringify(figures) || follow(now),
    (failure: Error) => isNewest() && toast(failure.message, 'error'),
  );
}

/** A date that is half typed, or an open list. A search goes on in the new figures. */
function isChoosing(host: Element): boolean {
  return isInHand(host) && !document.activeElement?.matches('[type="search"]');
}

/** Whoever has begun to read, to search or to unfold something goes on where they were. */
function keepingPlace(host: HTMLElement, change: () => void): void {
  const parts = () => [...host.querySelectorAll<HTMLElement>('[type="search"], details, .list-table')];
  const before = parts().map(part => {
    const { value, selectionStart, selectionEnd } = part as HTMLInputElement;
    const { scrollTop, scrollLeft } = part;
    return { value, selectionStart, selectionEnd, open: (part as HTMLDetailsElement).open, scrollTop, scrollLeft };
  });
  host.style.minHeight = `${host.offsetHeight}px`;
  keepingFocus(host, change);
  parts().forEach((part, index) => {
    const { value, selectionStart, selectionEnd, open, ...place } = before[index] ?? {};
    if (part instanceof HTMLDetailsElement) part.open = !!open;
    if (part instanceof HTMLInputElement && value !== undefined) {
      part.value = value;
      part.dispatchEvent(new Event('input', { bubbles: true }));
      if (part === document.activeElement) part.setSelectionRange(selectionStart!, selectionEnd!);
    }
    Object.assign(part, place);
  });
  host.style.minHeight = '';
}
