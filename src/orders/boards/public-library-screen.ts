/*
 * Draws the customer display of one outlet and keeps it current. The outlet comes from the last
 * part of the address; without one, nothing further starts. Once the frame is drawn, two loops run
 * side by side: the clock ticks each second, and a read fills in name, logo, queue and slides
 * before it plans the next. Both use the same time zone, which a read may change. The frame has to
 * stand before the carousel and the listeners look up their elements in it.
 */
import { Maximize } from 'lucide';
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { every } from '../../shared/page/every';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { moduleRequest, RequestError } from '../../shared/requests/module-request';
import type { ReplyTo } from '../../shared/requests/service';
import type { PublicScreen, QueueNumber } from '../../shared/requests/service/guests';
import { withinTime } from '../../shared/requests/time-limit';
import { nameScreenLanguage, screenLocale, screenText as t } from '../../shared/texts/public-screen-texts';
import { carousel } from './carousel';
import { slidesOf } from './slides';

/**
 * Counted from the end of one read to the start of the next, not from start to start.
 */
const READ_AGAIN_AFTER_MS = 5_000;
const GIVE_UP_AFTER_MS = 15_000;
const OWN_LOGO = '/assets/logo.svg';
/**
 * A code is long from 11 characters on.
 */
const LONG_CODE = 10;
/** More than these only fit when they are smaller. */
const MANY_CALLED = 6;
const MANY_WAITING = 12;

const screen = () => html`<div class="public-screen">
  <header class="public-head">
    <img class="outlet-logo" id="outlet-logo" src="${OWN_LOGO}" alt="Kuvo POS">
    <div class="outlet-name"><strong id="outlet-name">${t('Public Library')}</strong><span>${t('Customer display')}</span></div>
    <button type="button" class="button plain icon-only" id="full-screen" aria-label="${t('Enter full screen')}">${raw(icon(Maximize))}</button>
    <p class="clock"><strong id="clock-time">--:--</strong><span id="clock-date">${t('Connecting…')}</span></p>
  </header>
  <section class="slides" id="slides" aria-label="${t('Public library carousel')}">
    <div id="slide"></div>
    <div class="slide-dots" id="slide-dots" role="group" aria-label="${t('Carousel pages')}"></div>
    <p class="toast" id="screen-status" role="status" hidden></p>
  </section>
  <section class="queue" aria-label="${t('Live queue')}">
    <h1>${t('Now calling')}</h1>
    <p>${t('Please proceed to the counter')}</p>
    <ul class="called" id="called"></ul>
    <h2>${t('Waiting next')}</h2>
    <ul class="waiting" id="waiting"></ul>
  </section>
</div>`;

/** The screen in an outlet's hall. It runs all day with nobody near it: reads follow each other and never pile up. */
export function startPublicScreen(): void {
  nameScreenLanguage();
  const host = document.getElementById('public-library')!;
  const outlet = outletOf(location.pathname);
  if (!outlet) {
    host.querySelector('p')!.textContent = t('Store screen not found.');
    return;
  }
  draw(host, screen());
  const find = (id: string) => document.getElementById(id)!;
  const slides = carousel(find('slide'), find('slide-dots'));
  // Serves the clock until the first read brings the outlet's own zone.
  let zone = 'Asia/Jakarta';

  // An empty message hides the line, which is how a good read clears what a lost one left there.
  function say(message: string): void {
    find('screen-status').textContent = message;
    find('screen-status').hidden = !message;
  }

  function tick(): void {
    const [time, date] = clockTexts(new Date(), zone);
    find('clock-time').textContent = time;
    find('clock-date').textContent = date;
  }

  function show({ store, logo, library, queue }: PublicScreen): void {
    zone = store.timezone || 'Asia/Jakarta';
    find('outlet-name').textContent = store.name;
    showLogo(find('outlet-logo') as HTMLImageElement, logo, store.brand_name || store.name);
    // Only a class on the frame: the lists below are filled even while the queue is switched off.
    host.firstElementChild!.classList.toggle('no-queue', !library.show_queue);
    // A missing queue, or one without either list, counts as empty.
    const { called = [], waiting = [] } = queue ?? {};
    find('called').classList.toggle('many', called.length > MANY_CALLED);
    drawIfChanged(find('called'), calledMarkup(called));
    find('waiting').classList.toggle('many', waiting.length > MANY_WAITING);
    drawIfChanged(find('waiting'), waitingMarkup(waiting));
    // The zone may just have changed, so the clock doesn't wait for its next second.
    tick();
    // slidesOf gives at least the welcome slide, and the carousel can't take an empty list.
    slides.take(slidesOf(library, store.name));
  }

  async function read(): Promise<void> {
    try {
      show(await readScreen(outlet!));
      say('');
    } catch (failure) {
      // Only the status line changes: the slides and numbers of the last good read stay in view.
      say(failure instanceof RequestError ? failure.message : t('Connection lost. Retrying…'));
    } finally {
      // Planned in finally, so that a failed read has a successor too; without it, one lost
      // connection would end the updates for good.
      setTimeout(() => void read(), READ_AGAIN_AFTER_MS);
    }
  }

  async function switchFullScreen(): Promise<void> {
    try {
      // A refused request and a browser that lacks the method both end in the catch.
      await (document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen());
    } catch {
      say(t('Full screen is not available on this device.'));
    }
  }

  find('full-screen').addEventListener('click', () => void switchFullScreen());
  find('slides').addEventListener('dblclick', () => void switchFullScreen());
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'ArrowRight') slides.move(1);
    if (key === 'ArrowLeft') slides.move(-1);
  });
  tick();
  every(1000, null, tick);
  void read();
}

/**
 * Empty parts are dropped, so a closing slash does no harm: /public-library/kopi%20menteng/ gives
 * "kopi menteng". readScreen encodes it again for its own path.
 */
function outletOf(path: string): string | undefined {
  const last = path.split('/').filter(Boolean).pop();
  return last && decodeURIComponent(last);
}

function readScreen(outlet: string): Promise<PublicScreen> {
  const request = moduleRequest('/api/public/store', t('Public screen unavailable.'));
  const path = `/${encodeURIComponent(outlet)}/public-library`;
  return withinTime(GIVE_UP_AFTER_MS, signal =>
    request<ReplyTo<'GET /api/public/store/{publicId}/public-library'>['data']>(path, undefined, { signal }),
  );
}

function clockTexts(now: Date, timeZone: string): [time: string, date: string] {
  // With h23 the hours run from 00 to 23 in every language, so midnight is 00 and no AM or PM
  // widens the clock.
  const time = { hour: '2-digit', minute: '2-digit', second: '2-digit', hourCycle: 'h23' } as const;
  const date = { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' } as const;
  return [
    now.toLocaleTimeString(screenLocale(), { ...time, timeZone }),
    now.toLocaleDateString(screenLocale(), { ...date, timeZone }),
  ];
}

function showLogo(image: HTMLImageElement, logo: PublicScreen['logo'], name: string): void {
  // The logo comes as an address, as an object with one, or not at all; an empty address also
  // leads to the own logo.
  const address = (typeof logo === 'string' ? logo : logo?.url) || OWN_LOGO;
  // Compares the attribute as written. The src property gives the full address, which never equals
  // a path such as /logo.png, so the image would be set again at each read.
  if (image.getAttribute('src') !== address) image.src = address;
  image.alt = name;
}

function calledMarkup(called: QueueNumber[]): Markup {
  const blocks = called.map(
    ({ code }) => html`<li class="${String(code).length > LONG_CODE ? 'long' : ''}">${code}</li>`,
  );
  return blocks.length ? html`${raw(blocks)}` : html`<li class="none">${t('No calls yet')}</li>`;
}

function waitingMarkup(waiting: QueueNumber[]): Markup {
  const codes = waiting.map(({ code }) => html`<li>${code}</li>`);
  return codes.length ? html`${raw(codes)}` : html`<li class="none">${t('No waiting numbers')}</li>`;
}
