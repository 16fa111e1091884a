/*
 * Fills one element with the outlet's slides in an endless round, each timer drawing a slide and
 * setting the next. The caller may call `run` as often as it likes, since an unchanged outlet is
 * recognized by its signature, and must call `stop` before it draws anything else into the
 * element.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { IdleSlide, PublicLibrary } from './idle-slides';

/** What the slides are made of; the show starts again only when any of it changes. */
interface Outlet {
  storeKey: string;
  name: string;
  logo: string;
  library: PublicLibrary | null;
}

interface IdleShow {
  run(outlet: Outlet): void;
  stop(): void;
}

/** Shows the outlet's slides one after another, or its logo when it has none. */
export function createIdleShow(host: Element, slidesOf: (library: PublicLibrary | null) => IdleSlide[]): IdleShow {
  // The signature of the outlet now shown, or empty while stopped.
  let running = '';
  let timer: ReturnType<typeof setTimeout> | undefined;

  function show(slides: IdleSlide[], index: number): void {
    const slide = slides[index]!;
    draw(host, slideView(slide));
    // After the last slide the index returns to 0. A single slide needs no timer and simply stays.
    if (slides.length > 1) timer = setTimeout(show, secondsOf(slide) * 1_000, slides, (index + 1) % slides.length);
  }

  return {
    run(outlet) {
      const signature = JSON.stringify(outlet);
      if (signature === running) return;
      running = signature;
      // Otherwise the timer of the earlier round would go on beside the new one.
      clearTimeout(timer);
      const slides = slidesOf(outlet.library);
      if (slides.length) show(slides, 0);
      else draw(host, html`<div class="slide logo"><img src="${outlet.logo}" alt="${outlet.name}"></div>`);
    },
    stop() {
      // Forgetting the signature lets the same outlet start again, from its first slide, after a
      // bill.
      running = '';
      clearTimeout(timer);
    },
  };
}

function slideView(slide: IdleSlide): Markup {
  if (slide.kind === 'poster') return html`<div class="slide poster"><img src="${slide.url}" alt="${slide.alt}"></div>`;
  return html`<div class="slide draft" style="--slide: ${slide.color}">
    ${raw(!!slide.title && html`<h1>${slide.title}</h1>`)}
    ${raw(!!slide.body && html`<p>${slide.body}</p>`)}
  </div>`;
}

/**
 * Keeps the time between 5 and 30 seconds: 40 gives 30, 2 gives 5, and a missing or unreadable
 * value gives 5.
 */
function secondsOf({ seconds }: IdleSlide): number {
  return Math.min(30, Math.max(5, Number(seconds) || 5));
}
