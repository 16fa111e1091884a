import { bindDownload } from './home-download';
import { applyLanguage, bindLanguages, startingLanguage } from './home-language';
import { bindMenu } from './home-menu';

/** Brings the home page to life; without it, the page can still be read and every link works. */
export function startHome(): void {
  bindMenu();
  bindLanguages();
  bindQuestions();
  bindHeader();
  revealOnScroll();
  applyLanguage(startingLanguage());
  bindDownload();
  addEventListener('load', layOutFooter);
}

/** Its Chinese letters take longest to find, and would hold up the first paint. */
function layOutFooter(): void {
  document.querySelector('.site-footer')?.classList.add('visible');
}

/** One answer at a time. */
function bindQuestions(): void {
  const list = document.querySelector('.faq-list');
  list?.addEventListener(
    'toggle',
    ({ target }) => {
      if (!(target as HTMLDetailsElement).open) return;
      for (const other of list.querySelectorAll('details')) if (other !== target) other.open = false;
    },
    true,
  );
}

/** It stands out from the page once that has moved beneath it. */
function bindHeader(): void {
  const header = document.querySelector('#site-header');
  addEventListener('scroll', () => header?.classList.toggle('scrolled', scrollY > 12), { passive: true });
}

/** How much of a section, or of the window, has to be in sight. */
const SEEN = 0.12;

/** What lies below the window fades in when it is reached. */
function revealOnScroll(): void {
  const blocks = [...document.querySelectorAll('.reveal')];
  const canReveal =
    typeof IntersectionObserver === 'function' && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  const below = blocks.filter(block => canReveal && block.getBoundingClientRect().top > innerHeight);
  for (const block of blocks) block.classList.add(below.includes(block) ? 'reveal-pending' : 'visible');
  if (!below.length) return;
  const observer = new IntersectionObserver(
    entries => {
      for (const { isIntersecting, intersectionRatio, intersectionRect, target } of entries) {
        // Enlarged, a section is many windows high: then what fills the window counts.
        const fillsWindow = intersectionRect.height >= SEEN * innerHeight;
        if (!isIntersecting || !(intersectionRatio >= SEEN || fillsWindow)) continue;
        target.classList.add('visible');
        observer.unobserve(target);
      }
    },
    { threshold: Array.from({ length: 25 }, (_, step) => (step * SEEN) / 24) },
  );
  for (const block of below) observer.observe(block);
}
