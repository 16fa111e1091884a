/*
 * Hands the slides of the first hero carousel on the page to the shared slideshow, and mirrors the
 * place of the active slide in the container's data-current.
 */
import { startSlideshow } from '../shared/site/slideshow';

/** Four places that work with the program, behind or beside the first lines. */
export function startHeroCarousel(): void {
  const container = document.querySelector<HTMLElement>('[data-hero-carousel]');
  const slides = [...(container?.querySelectorAll<HTMLElement>('[data-hero-slide]') ?? [])];
  // With one slide there is nothing to change to: the markup stays as it is, without data-ready.
  if (!container || slides.length < 2) return;
  const slideshow = startSlideshow({
    container,
    slides,
    viewport: container.querySelector('.hero-carousel-viewport')!,
    status: container.querySelector('[data-hero-status]')!,
    stay: 2000,
    share: 0.15,
    nameOf: slide => slide.querySelector('img')?.alt ?? '',
    drawn: () => {
      // Counts from 0, and is -1 while no slide has the class is-active.
      container.dataset.current = String(slides.findIndex(slide => slide.classList.contains('is-active')));
    },
  });
  container.dataset.ready = 'true';
  slideshow.update();
}
