import type { StudioCompany, Target, TargetSet } from '../../shared/requests/service/consoles/qr-studio';
import type { Logo } from '../qr-artwork/qr-artwork';
import type { Design } from '../qr-artwork/qr-design';

/** All that one studio holds. What it shows stands in its host. */
export interface Studio {
  host: HTMLElement;
  /** The elements that change, by the name in their data-part. */
  parts: ReadonlyMap<string, HTMLElement>;
  base: string;
  /** On screen; false once it was left. */
  active: boolean;
  /** Of the chosen outlet: replies of an earlier one come to nothing. */
  revision: number;
  /** Of the preview. */
  paintRevision: number;
  companies: StudioCompany[];
  source: TargetSet | null;
  mode: 'outlet' | 'tables';
  /** The target in the preview. */
  currentId: Target['id'] | null;
  /** Tables for a batch, in the order in which they were chosen. */
  selected: Set<Target['id']>;
  cache: Map<Target['id'], Target>;
  controllers: Set<AbortController>;
  /** Addresses of files that are held for the page: an uploaded logo, downloads. */
  objectUrls: Set<string>;
  /** What the preview shows, in its own size. */
  artwork: HTMLCanvasElement | null;
  previewOkay: boolean;
  /** The target that it shows; the one in the preview may still be on its way. */
  shownId: Target['id'] | null;
  timer: number;
  busy: boolean;
  /** What was disabled before an export began. */
  disabledBefore: Map<Control, boolean>;
  cancelBatch: () => void;
  /** The units in force before the newest change of them. */
  sizingMode: Design['size_mode'];
  uploadedLogo: Logo | null;
  uploadedUrl: string;
  uploadRevision: number;
  /** Why the last file was refused. */
  uploadFault: string;
  /** Pictures on their way or there, by address. */
  logoImages: Map<string, Promise<Logo>>;
}

export type Control = HTMLInputElement | HTMLSelectElement | HTMLButtonElement;

export function newStudio(host: HTMLElement, base: string): Studio {
  return {
    host,
    parts: new Map(
      [...host.querySelectorAll<HTMLElement>('[data-part]')].map(found => [found.dataset['part']!, found]),
    ),
    base,
    active: true,
    revision: 0,
    paintRevision: 0,
    companies: [],
    source: null,
    mode: 'outlet',
    currentId: null,
    selected: new Set(),
    cache: new Map(),
    controllers: new Set(),
    objectUrls: new Set(),
    artwork: null,
    previewOkay: false,
    shownId: null,
    timer: 0,
    busy: false,
    disabledBefore: new Map(),
    cancelBatch: () => {},
    sizingMode: 'mm',
    uploadedLogo: null,
    uploadedUrl: '',
    uploadRevision: 0,
    uploadFault: '',
    logoImages: new Map(),
  };
}

export function part<Found extends HTMLElement = HTMLElement>({ parts }: Studio, name: string): Found {
  return parts.get(name) as Found;
}

/** Writes a text, unless it stands there: the page would be laid out anew with each letter that somebody types. */
export function write(studio: Studio, name: string, text: string): void {
  const element = part(studio, name);
  if (element.textContent !== text) element.textContent = text;
}

/** Asks later whether the outlet is still the one chosen now. */
export function sameSource(studio: Studio): () => boolean {
  const { revision } = studio;
  return () => studio.active && studio.revision === revision;
}

/** One line for all that is to be said; '' empties it. */
export function say(studio: Studio, text: string, isFailure = false): void {
  const line = part(studio, 'message');
  write(studio, 'message', text);
  line.hidden = !text;
  line.classList.toggle('error', isFailure);
}

/** What was stopped on purpose is no failure. */
export function sayFailure(studio: Studio, error: unknown): void {
  const { name, message } = error as Error;
  if (name !== 'AbortError') say(studio, message, true);
}
