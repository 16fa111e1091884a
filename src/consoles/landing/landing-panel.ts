/*
 * Keeps a landing statistics panel in its host: the frame is drawn once, and each refresh reads
 * the figures and fills the frame's places. Refreshes may overlap, as mounting, the selects and
 * the button all start them; a version number lets only the latest one draw, report or end the
 * busy state. The compact form uses the same path with fixed choices and stops after the cards.
 */
import { draw } from '../../shared/page/html';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import type { LandingReply } from '../../shared/requests/service/consoles/landing';
import { jakartaTime } from '../../shared/time/jakarta-time';
import { BREAKDOWNS, breakdownMarkup, cardsMarkup, chartMarkup, count, panelMarkup } from './landing-markup';

interface LandingController {
  refresh(): Promise<void>;
}

interface LandingOptions {
  /** Only the figures, for a place beside others. */
  compact?: boolean;
  /**
   * Called by the button of the compact form, the only one that has it.
   */
  onOpen?: () => void;
}

type Host = HTMLElement & { _landingStats?: LandingController };

const request = moduleRequest('/api/zorim/landing-analytics', 'Landing statistics are unavailable.');

/** Each host keeps its own panel, with its period and audience; mounted again, it reads anew. */
export function mount(host: Host, options: LandingOptions = {}): LandingController {
  // Options count only at the first mount; later ones get the controller already built, whatever
  // they pass.
  host._landingStats ??= build(host, options);
  host._landingStats.refresh();
  return host._landingStats;
}

function build(host: HTMLElement, { compact = false, onOpen }: LandingOptions): LandingController {
  host.classList.add('kuvo-landing-stats');
  draw(host, panelMarkup(compact));
  const part = <Found extends HTMLElement>(selector: string) => host.querySelector<Found>(selector);
  // The compact form has no selects, so these fallbacks are what it asks for. They equal the
  // starting choices of the full form.
  const period = () => part<HTMLSelectElement>('[name="period"]')?.value ?? '24h';
  const audience = () => part<HTMLSelectElement>('[name="audience"]')?.value ?? '1';
  const tell = (message: string, isFailure = false) => {
    part('[data-status]')!.textContent = message;
    part('[data-status]')!.classList.toggle('error', isFailure);
  };
  let version = 0;

  const refresh = async () => {
    // Taken before the first wait, so any later refresh makes this number stale at once.
    const read = ++version;
    const range = period();
    tell('Refreshing…');
    host.setAttribute('aria-busy', 'true');
    try {
      const reply = await figuresOf(range, audience());
      // A panel taken out of the page during the read is not drawn into.
      if (read !== version || !host.isConnected) return;
      draw(part('[data-cards]')!, cardsMarkup(reply.summary));
      tell((compact ? 'Last 24 hours · ' : '') + outcome(reply));
      // The chart and breakdown places don't exist in the compact form; going on would draw into
      // null.
      if (compact) return;
      draw(part('[data-chart]')!, chartMarkup(reply.timeline, range));
      for (const [field] of BREAKDOWNS) draw(part(`[data-breakdown="${field}"]`)!, breakdownMarkup(reply[field]));
    } catch (error) {
      // Figures already drawn stay beside the message. Since the failure is caught here, `mount`
      // can leave the promise unawaited.
      if (read === version) tell(`${(error as Error).message} Use Refresh to retry.`, true);
    } finally {
      // An older read that ends first must not call the panel ready while a newer one is still
      // running.
      if (read === version) host.setAttribute('aria-busy', 'false');
    }
  };
  for (const select of host.querySelectorAll('select')) select.addEventListener('change', refresh);
  part('[data-refresh]')?.addEventListener('click', refresh);
  part('[data-open]')?.addEventListener('click', () => onOpen?.());
  return { refresh };
}

function figuresOf(range: string, includeLocal: string): Promise<LandingReply> {
  return request<DataOf<'GET /api/zorim/landing-analytics'>>(
    `?${new URLSearchParams({ range, include_local: includeLocal })}`,
  );
}

function outcome({ summary, until }: LandingReply): string {
  const local = `${count(summary.local_views)} local/test views`;
  const bots = `${count(summary.known_bots)} known bot/automation requests excluded`;
  return `${local} · ${bots} · Updated ${jakartaTime(until).clock.slice(0, 5)} WIB`;
}
