import { keepFocusInside } from '../shared/page/focus';
import { homeText, isPlainClick, showText } from './home-language';
import type { HomeKey } from './home-texts';

const VERSIONS = {
  pos: { name: 'download.standardVersion', address: '/mobile-apk/latest.apk' },
  'pos-legacy': { name: 'download.legacyVersion', address: '/mobile-apk/legacy/latest.apk' },
} satisfies Record<string, { name: HomeKey; address: string }>;

type Version = keyof typeof VERSIONS;

const isVersion = (kind: string | null | undefined): kind is Version => !!kind && Object.hasOwn(VERSIONS, kind);

const part = <Found extends HTMLElement = HTMLElement>(name: string) =>
  document.querySelector<Found>(`#pos-download-${name}`)!;

/** The link that opened the dialog, and gets the focus back. */
let trigger: HTMLElement | undefined;

/** Without the dialog, the links download the newer version by themselves. */
export function bindDownload(): void {
  const dialog = document.querySelector<HTMLElement>('#pos-download-dialog');
  if (!dialog) return;
  for (const link of document.querySelectorAll<HTMLElement>('.apk-download'))
    link.addEventListener('click', event => {
      if (!isPlainClick(event)) return;
      event.preventDefault();
      openDownload(link);
    });
  for (const link of dialog.querySelectorAll<HTMLElement>('[data-pos-download]'))
    link.addEventListener('click', event => {
      if (!isPlainClick(event)) return;
      event.preventDefault();
      chooseDownload(link.dataset.posDownload as Version);
    });
  part('change').addEventListener('click', showDownloadChoices);
  part('close').addEventListener('click', closeDownload);
  // A press beside its controls, or a jump within the page, takes the focus out of it.
  document.addEventListener('keydown', event => {
    if (dialog.hidden) return;
    if (event.key === 'Escape') part('close').click();
    else if (event.key === 'Tab') keepFocusInside(dialog, event);
  });
  takeOver();
}

/** The sign-in page sends people here for the app that they asked for. */
function takeOver(): void {
  const page = new URL(location.href);
  const kind = page.searchParams.get('download');
  if (!isVersion(kind)) return;
  page.searchParams.delete('download');
  history.replaceState(history.state, '', page.pathname + page.search + page.hash);
  openDownload(undefined, kind);
  // The browser jumps to the section of the address last, and takes the focus there.
  if (page.hash) addEventListener('load', () => requestAnimationFrame(() => part('file').focus()), { once: true });
}

function openDownload(from?: HTMLElement, kind?: Version): void {
  trigger = from;
  part('dialog').hidden = false;
  if (kind) chooseDownload(kind);
  else showDownloadChoices();
}

function showDownloadChoices(): void {
  part('selection').hidden = true;
  part('file').hidden = true;
  part('status').textContent = '';
  part('choices').hidden = false;
  part('choices').querySelector('a')?.focus();
}

function chooseDownload(kind: Version): void {
  const { name, address } = VERSIONS[kind];
  showText(part('version'), name);
  part<HTMLAnchorElement>('file').href = address;
  part('choices').hidden = true;
  part('selection').hidden = false;
  part('close').focus();
  startDownload();
}

function startDownload(): void {
  const file = part('file');
  file.hidden = false;
  part('status').textContent = homeText('download.ready') ?? '';
  file.focus();
  file.click();
}

function closeDownload(): void {
  part('dialog').hidden = true;
  if (!trigger) return;
  // It may have sat in the menu, which has closed.
  const isShown = trigger.getClientRects().length > 0;
  (isShown ? trigger : document.querySelector<HTMLElement>('#menu-toggle'))?.focus();
}
