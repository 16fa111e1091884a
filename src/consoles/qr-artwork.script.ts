/*
 * Gathers the functions and presets of the QR artwork modules into one global object, for scripts
 * that don't import them.
 */
import { exportImage, render, sample } from './qr-artwork/qr-artwork';
import { defaults, dimensions, normalize, presets } from './qr-artwork/qr-design';
import { filename, interpolate } from './qr-artwork/qr-target';

const qrArtwork = { presets, defaults, normalize, dimensions, interpolate, render, sample, exportImage, filename };
globalThis.KuvoQrArtwork = qrArtwork;

declare global {
  var KuvoQrArtwork: typeof qrArtwork | undefined;
}
