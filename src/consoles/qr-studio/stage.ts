import { part, type Studio } from './studio';

/** Shows an artwork, or none; then the memory of the one before is free. */
export function showArtwork(studio: Studio, artwork: HTMLCanvasElement | null, title = ''): void {
  const holder = part(studio, 'artwork');
  if (!artwork && studio.artwork) studio.artwork.width = 0;
  studio.artwork = artwork;
  holder.hidden = !artwork;
  holder.querySelector('canvas')!.setAttribute('aria-label', title);
  fitArtwork(studio);
}

/**
 * As large as the stage allows, in the pixels of the screen: browsers shrink a canvas coarsely, and small letters would
 * lose their strokes.
 */
function fitArtwork(studio: Studio): void {
  const { artwork } = studio;
  const canvas = part(studio, 'artwork').querySelector('canvas')!;
  const { clientWidth, clientHeight } = part(studio, 'artwork');
  if (!artwork || !clientWidth) return;
  const ratio = Math.min(1, clientWidth / artwork.width, clientHeight / artwork.height);
  const sharpness = Math.min(1, ratio * devicePixelRatio);
  const [width, height] = [Math.round(artwork.width * sharpness), Math.round(artwork.height * sharpness)];
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  canvas.style.width = `${artwork.width * ratio}px`;
  // In the same memory as the artwork: on its way to a graphics card it takes longer than to draw.
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(artwork, 0, 0, width, height);
}

export function followStage(studio: Studio): void {
  new ResizeObserver(() => fitArtwork(studio)).observe(part(studio, 'stage'));
}
