/*
 * Puts Kuvo's face and typing on the page as a frozen global and starts finishing texts when the
 * language or motion setting changes.
 */
import { animate, avatar, finishOnChanges, reducedMotion } from './kuvo-companion';

const kuvoCompanion = Object.freeze({ avatar, animate, reducedMotion });
globalThis.KuvoCompanion = kuvoCompanion;
finishOnChanges();

declare global {
  var KuvoCompanion: typeof kuvoCompanion | undefined;
}
