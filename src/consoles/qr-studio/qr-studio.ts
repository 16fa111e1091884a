import { draw } from '../../shared/page/html';
import type { FrameStyle } from '../qr-artwork/qr-design';
import { bindDesign } from './design-changes';
import { bindExports } from './exports';
import { updateLogoControls } from './logo';
import { bindStyles, presetList } from './saved-styles';
import { studioMarkup } from './screen';
import { updateSizing } from './sizing';
import { bindSource, clear, refresh } from './source';
import { followStage } from './stage';
import { newStudio, part, type Studio } from './studio';
import { bindTables } from './tables';

interface StudioController {
  base: string;
  refresh(): void;
  clear(): void;
}

type Host = HTMLElement & { _qrStudio?: StudioController };

/** The console's own address, and that of the staff who only make artwork. */
const BASES = ['/api/zorim/qr-studio', '/api/zorim/ext/qr-studio'];

/** Makes cards to print of an outlet's codes. Opened again, it has the design of before and asks for the outlet anew. */
export function mount(host: Host, { base = BASES[0]! }: { base?: string } = {}): StudioController {
  if (!BASES.includes(base)) throw new Error('Choose a supported QR studio workspace.');
  if (host._qrStudio?.base !== base) {
    host._qrStudio?.clear();
    host._qrStudio = build(host, base);
  }
  host._qrStudio.refresh();
  return host._qrStudio;
}

function build(host: Host, base: string): StudioController {
  host.className = 'qr-studio';
  draw(host, studioMarkup());
  const studio = newStudio(host, base);
  for (const bind of [bindSource, bindTables, bindDesign, bindStyles, bindExports]) bind(studio);
  showFrames(studio);
  followSurface(studio);
  followStage(studio);
  updateSizing(studio);
  updateLogoControls(studio);
  presetList(studio);
  return { base, refresh: () => void refresh(studio), clear: () => clear(studio) };
}

function showFrames(studio: Studio): void {
  for (const button of part(studio, 'frames').querySelectorAll('button'))
    button.prepend(globalThis.KuvoQrArtwork!.sample(button.value as FrameStyle, 88));
}

/** What the card seems to stand on; no download shows it. */
function followSurface(studio: Studio): void {
  for (const input of studio.host.querySelectorAll<HTMLInputElement>('[name="surface"]'))
    input.addEventListener('change', () => {
      part(studio, 'stage').className = `studio-stage ${input.value}`;
    });
}
