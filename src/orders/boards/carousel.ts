/*
 * Turns a list of slides into one visible slide, a row of dots and a timer that runs on to the
 * next. Dots, moves and the timer all go through show, which keeps index inside the list and
 * restarts the time. A new list enters through take and must hold at least one slide.
 */
import { draw, html, raw } from '../../shared/page/html';
import { screenText as t } from '../../shared/texts/public-screen-texts';
import { type Slide, slideMarkup } from './slides';

const SHORTEST_SECONDS = 5;

/** Shows slides one after another, undisturbed as long as they stay the same. */
export function carousel(
  host: HTMLElement,
  dots: HTMLElement,
): { take(slides: Slide[]): void; move(by: number): void } {
  let slides: Slide[] = [];
  let signature = '';
  let index = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function show(next: number): void {
    clearTimeout(timer);
    const before = slides[index];
    index = Math.min(Math.max(next, 0), slides.length - 1);
    const slide = slides[index]!;
    // Compared by identity: take keeps the old object for an unchanged slide, so its element
    // stays.
    if (!host.firstChild || slide !== before) draw(host, slideMarkup(slide));
    [...dots.children].forEach((dot, place) => {
      dot.classList.toggle('active', place === index);
      if (place === index) dot.setAttribute('aria-current', 'true');
      else dot.removeAttribute('aria-current');
    });
    // Missing or non-numeric seconds count as 0 and become 5, as 3 does; 9 stays 9.
    const seconds = Math.max(Number(slide.seconds) || 0, SHORTEST_SECONDS);
    if (slides.length > 1) timer = setTimeout(() => show((index + 1) % slides.length), seconds * 1000);
  }

  dots.addEventListener('click', ({ target }) => {
    const place = [...dots.children].indexOf(target as Element);
    if (place >= 0) show(place);
  });

  return {
    take(next) {
      const text = JSON.stringify(next);
      if (text === signature) return;
      signature = text;
      const shown = slides[index];
      const place = Math.max(
        next.findIndex(({ key }) => key === shown?.key),
        0,
      );
      // A poster that only got neighbours stays as it is, without a flicker.
      const isSame = shown && JSON.stringify(shown) === JSON.stringify(next[place]);
      slides = isSame ? next.map((slide, at) => (at === place ? shown : slide)) : next;
      // With -1, show finds no slide before this one and draws anew.
      index = isSame ? place : -1;
      const buttons = slides.map(
        (_, at) => html`<button type="button" aria-label="${t('Show slide {n}', at + 1)}"></button>`,
      );
      draw(dots, html`${raw(buttons)}`);
      show(place);
    },
    move(by) {
      // Adding the length keeps a step back positive: from 0 of 3, -1 gives 2.
      if (slides.length) show((index + by + slides.length) % slides.length);
    },
  };
}
