import { workspace } from '../subsystems';
import { startApp } from './app';

/** Reports open the handovers of closed shifts through it. */
const savedHandover = { open: (id: number | string) => workspace.openSavedHandover(id) };
globalThis.NalvoSavedHandover = savedHandover;

declare global {
  var NalvoSavedHandover: typeof savedHandover | undefined;
}

startApp();
