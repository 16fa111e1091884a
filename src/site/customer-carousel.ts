/*
 * Connects the carousel's markup to the shared slideshow. Two flags decide whether it plays: the
 * visitor's wish, which is stored through sessionPause, and hovering, which is only temporary.
 * Each handler changes a flag and calls update, or asks the slideshow to choose a slide; the drawn
 * callback then brings dots and buttons in line.
 */
import { labelButton } from '../shared/site/home-label';
import { sessionPause } from '../shared/site/session-pause';
import { startSlideshow } from '../shared/site/slideshow';

/** Photos of customers. Whoever chooses one, or comes to its buttons by keyboard, has it to stay. */
export function startCustomerCarousel(): void {
  const container = document.querySelector<HTMLElement>('[data-customer-carousel]');
  const slides = [...(container?.querySelectorAll<HTMLElement>('[data-customer-slide]') ?? [])];
  // With fewer than two slides nothing is bound, and the controls aren't revealed.
  if (!container || slides.length < 2) return;
  const find = (name: string) => container.querySelector<HTMLElement>(`[data-customer-${name}]`)!;
  const dots = [...container.querySelectorAll('[data-customer-dot]')];
  const autoplay = find('autoplay');
  const pause = sessionPause('kuvo-customer-carousel-paused');
  let isWanted = !pause.read();
  let isHovered = false;

  const want = (wanted: boolean) => {
    isWanted = wanted;
    pause.write(!wanted);
    slideshow.update();
  };
  const hover = (hovered: boolean) => (event: Event) => {
    // A finger has no hover, so a tap must not hold the slideshow as a resting mouse does.
    if (hovered && (event as PointerEvent).pointerType === 'touch') return;
    isHovered = hovered;
    slideshow.update();
  };

  const slideshow = startSlideshow({
    container,
    slides,
    viewport: container.querySelector('.customer-carousel-viewport')!,
    status: find('status'),
    stay: 6000,
    share: 0.2,
    nameOf: slide => slide.querySelector('figcaption b')?.textContent ?? '',
    wanted: () => isWanted && !isHovered,
    chosen: () => want(false),
    drawn: (_playing, motion) => {
      dots.forEach((dot, index) => {
        // Dots and slides are matched by position, so the markup needs them in the same order and
        // no more dots than slides.
        dot.setAttribute('aria-pressed', String(slides[index]!.classList.contains('is-active')));
      });
      autoplay.hidden = motion.unwanted();
      labelButton(autoplay, isWanted ? 'customers.pause' : 'customers.play');
      find('pause-icon').hidden = !isWanted;
      find('play-icon').hidden = isWanted;
    },
  });

  find('prev').addEventListener('click', () => slideshow.choose(slideshow.current() - 1));
  find('next').addEventListener('click', () => slideshow.choose(slideshow.current() + 1));
  for (const dot of dots) dot.addEventListener('click', () => slideshow.choose(dots.indexOf(dot)));
  autoplay.addEventListener('click', () => want(!isWanted));
  container.addEventListener('focusin', event => {
    // The autoplay button is left out because focus can arrive before its click: focus would set
    // the wish to false, and the click would turn it straight back to true.
    if (!autoplay.contains(event.target as Node)) want(false);
  });
  container.addEventListener('pointerenter', hover(true));
  container.addEventListener('pointerleave', hover(false));
  // Shown only now that the buttons have their handlers.
  container.querySelector<HTMLElement>('.customer-carousel-controls')!.hidden = false;
  container.dataset.ready = 'true';
  slideshow.update();
}
