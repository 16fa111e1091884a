/*
 * Builds a console in its host where somebody picks a company, an outlet and a range and sees the
 * recorded errors. Company choices and results are read apart, each with its own AbortController,
 * and that controller doubles as the mark of the current read: a reply whose controller is no
 * longer the stored one is dropped. A change of choice empties the list before reading, while a
 * refresh leaves the old results in place until new ones arrive.
 */
import { drawChoices } from '../../shared/page/draw-choices';
import { draw, html } from '../../shared/page/html';
import { type DataOf, moduleRequest, type RequestError } from '../../shared/requests/module-request';
import type { CompanyChoice } from '../../shared/requests/service/consoles/companies';
import type { ErrorsReply } from '../../shared/requests/service/consoles/outlet-errors';
import { withinTime } from '../../shared/requests/time-limit';
import { CHOOSE_COMPANY, limitNote, listMarkup, optionsMarkup, outcome, VIEW } from './errors-markup';

interface ErrorsController {
  refresh(): void;
  clear(): void;
}

type Host = HTMLElement & { _outletErrors?: ErrorsController };

const PATIENCE = 12_000;
const request = moduleRequest('/api/zorim/outlet-errors', 'Unable to load outlet errors.');

function read<Data>(path: string, stop: AbortController): Promise<Data> {
  return withinTime(PATIENCE, signal => request<Data>(path, undefined, { signal }), stop);
}

/** Which outlet meets errors, what they mean and what to check; read only when somebody asks. */
export function mount(host: Host): void {
  // Only the exact text 'false' keeps the console from being built; a missing attribute lets it
  // through.
  if (document.body.dataset['migrationTransferAllowed'] === 'false') return;
  // Built once for each host, so mounting again keeps the choices made and adds no second set of
  // listeners.
  host._outletErrors ??= build(host);
  host._outletErrors.refresh();
}

function build(host: HTMLElement): ErrorsController {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const company = part<HTMLSelectElement>('[name="company"]');
  const outlet = part<HTMLSelectElement>('[name="outlet"]');
  const range = part<HTMLSelectElement>('[name="range"]');
  const tell = (message: string) => {
    part('[data-status]').textContent = message;
  };
  let companies: CompanyChoice[] = [];
  // The reply now on screen; a failed read looks here to know whether older results are still in
  // view.
  let shown: ErrorsReply | undefined;
  let companyRead: AbortController | undefined;
  let resultsRead: AbortController | undefined;

  const show = (reply?: ErrorsReply) => {
    shown = reply;
    part('[data-coverage]').textContent = reply?.coverage ?? '';
    part('[data-limit]').hidden = !reply?.limited;
    part('[data-limit]').textContent = reply?.limited ? limitNote(reply) : '';
    draw(part('[data-list]'), reply ? listMarkup(reply) : html``);
  };

  const showOutlets = () => {
    // Select values are text, so the id is compared as text. With no match the outlets are emptied
    // and their select is disabled.
    const chosen = companies.find(({ id }) => String(id) === company.value);
    drawChoices(outlet, optionsMarkup('All outlets', chosen?.outlets ?? []));
    outlet.disabled = !chosen;
  };

  const readCompanies = async () => {
    // A running read of the companies is left to finish, unlike one of the results, which a newer
    // read replaces.
    if (companyRead) return;
    const mine = new AbortController();
    companyRead = mine;
    try {
      const rows = await read<DataOf<'GET /api/zorim/outlet-errors/companies'>>('/companies', mine);
      if (companyRead !== mine) return;
      companies = rows;
      drawChoices(company, optionsMarkup('Choose a company', rows));
      showOutlets();
      if (!company.value) tell(CHOOSE_COMPANY);
    } catch (error) {
      // Once a company is chosen the status line belongs to the results, so a failure of the
      // company list stays untold.
      if (companyRead !== mine || company.value) return;
      // A read ended by `clear` has already returned above, so an abort seen here comes from the
      // time limit.
      const isLate = mine.signal.aborted;
      tell(isLate ? 'Company list timed out. Use Refresh errors to try again.' : (error as Error).message);
    } finally {
      if (companyRead === mine) companyRead = undefined;
    }
  };

  const readResults = async () => {
    // Ends the read for the former choice even when no company is chosen now, so its reply can't
    // fill the emptied list.
    resultsRead?.abort();
    resultsRead = undefined;
    if (!company.value) {
      show();
      tell(CHOOSE_COMPANY);
      return;
    }
    const mine = new AbortController();
    resultsRead = mine;
    tell('Loading recorded errors…');
    try {
      const query = new URLSearchParams({ company_id: company.value, range: range.value });
      if (outlet.value) query.set('store_id', outlet.value);
      const reply = await read<DataOf<'GET /api/zorim/outlet-errors'>>(`?${query}`, mine);
      if (resultsRead !== mine) return;
      show(reply);
      tell(outcome(reply));
    } catch (error) {
      if (resultsRead !== mine) return;
      const { status, message } = error as RequestError;
      // Without access the old results must go too. This runs before the message is put together,
      // which then no longer speaks of previous results.
      if (status === 401 || status === 403) show();
      const reason = mine.signal.aborted ? 'The request timed out. Use Refresh errors to try again.' : message;
      tell((shown ? 'Showing the previous results. ' : '') + reason);
    }
  };

  /** Companies come and go while the console stands open. */
  const refresh = () => {
    // Neither read waits for the other: results are asked for with the company selected at this
    // moment, before the list is renewed.
    readCompanies();
    if (company.value) readResults();
  };
  const readAfresh = () => {
    // Results of another choice must not stay under the new one, nor be called the previous
    // results if this read fails.
    show();
    readResults();
  };
  company.addEventListener('change', () => {
    showOutlets();
    readAfresh();
  });
  outlet.addEventListener('change', readAfresh);
  range.addEventListener('change', readAfresh);
  part('[data-refresh]').addEventListener('click', refresh);

  const clear = () => {
    // The aborted reads reject only after this function has ended; by then the fields are unset
    // and both catch blocks return without a message.
    resultsRead?.abort();
    companyRead?.abort();
    resultsRead = undefined;
    companyRead = undefined;
    show();
  };
  return { refresh, clear };
}
