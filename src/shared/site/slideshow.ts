import { followMotion, type Motion } from './motion';

export interface SlideshowParts {
  container: HTMLElement;
  viewport: Element;
  slides: HTMLElement[];
  status: Element;
  /** How long a slide stays, in milliseconds. */
  stay: number;
  /** How much of it has to be in sight for it to go on. */
  share: number;
  /** What says which slide somebody has chosen. */
  nameOf: (slide: HTMLElement) => string;
  /** Whether the visitor lets it go on by itself. */
  wanted?: () => boolean;
  /** Somebody has chosen a slide. */
  chosen?: () => void;
  /** Draws what shows whether it plays, and which slide. */
  drawn?: (playing: boolean, motion: Motion) => void;
}

export interface Slideshow {
  current(): number;
  /** Decides anew whether it plays; a slide then stays its whole time. */
  update(): void;
  choose(index: number): void;
}

const SWIPE = 50;

/** Slides that follow each other while they are looked at, by themselves and by keys and swipes. */
export function startSlideshow(parts: SlideshowParts): Slideshow {
  const { container, slides, status, stay, nameOf, wanted = () => true, chosen, drawn } = parts;
  let current = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest = 0;
  const motion = followMotion(container, parts.share, update, { seen: () => loadNow(slides[current]!) });
  const mayPlay = () => wanted() && motion.allowed();

  function update(): void {
    clearTimeout(timer);
    const playing = mayPlay();
    container.dataset.playing = String(playing);
    drawn?.(playing, motion);
    if (!playing) return;
    loadNow(slides[(current + 1) % slides.length]!);
    timer = setTimeout(() => void show(current + 1, false), stay);
  }

  async function show(target: number, byHand: boolean): Promise<void> {
    const request = ++latest;
    const index = (target + slides.length) % slides.length;
    clearTimeout(timer);
    if (byHand) chosen?.();
    const slide = slides[index]!;
    const isReady = await pictureReady(slide);
    if (request !== latest) return;
    if (isReady && (byHand || mayPlay())) {
      current = index;
      for (const other of slides) markCurrent(other, other === slide);
      if (byHand) status.textContent = nameOf(slide);
    }
    update();
  }

  const choose = (index: number) => void show(index, true);
  bindKeys(container, slides.length, () => current, choose);
  bindSwipes(parts.viewport, step => choose(current + step));
  return { current: () => current, update, choose };
}

function loadNow(slide: Element): void {
  for (const picture of slide.querySelectorAll('img')) picture.loading = 'eager';
}

/** Nobody shall see a picture half drawn, or none. */
async function pictureReady(slide: Element): Promise<boolean> {
  loadNow(slide);
  const picture = slide.querySelector('img');
  try {
    await picture?.decode?.();
  } catch {
    return !!picture?.naturalWidth;
  }
  return true;
}

function markCurrent(slide: HTMLElement, isCurrent: boolean): void {
  slide.classList.toggle('is-active', isCurrent);
  slide.setAttribute('aria-hidden', String(!isCurrent));
  slide.toggleAttribute('inert', !isCurrent);
}

function bindKeys(container: HTMLElement, count: number, current: () => number, choose: (index: number) => void): void {
  container.addEventListener('keydown', event => {
    const targets: Record<string, number> = {
      ArrowLeft: current() - 1,
      ArrowRight: current() + 1,
      Home: 0,
      End: count - 1,
    };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    choose(target);
  });
}

function bindSwipes(viewport: Element, step: (by: 1 | -1) => void): void {
  let start: { x: number; y: number } | undefined;
  viewport.addEventListener('pointerdown', event => {
    const { pointerType, clientX: x, clientY: y } = event as PointerEvent;
    start = pointerType === 'touch' || pointerType === 'pen' ? { x, y } : undefined;
  });
  viewport.addEventListener('pointerup', event => {
    if (!start) return;
    const across = (event as PointerEvent).clientX - start.x;
    const down = (event as PointerEvent).clientY - start.y;
    start = undefined;
    if (Math.abs(across) > SWIPE && Math.abs(across) > 1.5 * Math.abs(down)) step(across < 0 ? 1 : -1);
  });
  viewport.addEventListener('pointercancel', () => {
    start = undefined;
  });
}
