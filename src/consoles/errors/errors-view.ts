import { draw, html } from '../../shared/html';
import { CHOOSE_COMPANY, limitNote, listMarkup, optionsMarkup, outcome, VIEW } from './errors-markup';
import type { CompanyRow, ErrorsReply } from './errors-reply';
import { type ErrorsFailure, readErrors } from './errors-request';

interface ErrorsController {
  refresh(): void;
  clear(): void;
}

type Host = HTMLElement & { _outletErrors?: ErrorsController };

/** Which outlet meets errors, what they mean and what to check; read only when somebody asks. */
export function mount(host: Host): void {
  if (document.body.dataset['migrationTransferAllowed'] === 'false') return;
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
  let companies: CompanyRow[] = [];
  let shown: ErrorsReply | undefined;
  let companyRead: AbortController | undefined;
  let read: AbortController | undefined;

  const show = (reply?: ErrorsReply) => {
    shown = reply;
    part('[data-coverage]').textContent = reply?.coverage ?? '';
    part('[data-limit]').hidden = !reply?.limited;
    part('[data-limit]').textContent = reply?.limited ? limitNote(reply) : '';
    draw(part('[data-list]'), reply ? listMarkup(reply) : html``);
  };

  const readCompanies = async () => {
    if (companyRead) return;
    const mine = new AbortController();
    companyRead = mine;
    try {
      const rows = await readErrors<CompanyRow[]>('/companies', mine);
      if (companyRead !== mine) return;
      companies = rows;
      draw(company, optionsMarkup('Choose a company', rows));
      tell(CHOOSE_COMPANY);
    } catch (error) {
      const { timedOut, message } = error as ErrorsFailure;
      if (companyRead === mine) tell(timedOut ? 'Company list timed out. Use Refresh errors to try again.' : message);
    } finally {
      if (companyRead === mine) companyRead = undefined;
    }
  };

  const readResults = async () => {
    read?.abort();
    read = undefined;
    if (!company.value) {
      show();
      tell(CHOOSE_COMPANY);
      return;
    }
    const mine = new AbortController();
    read = mine;
    tell('Loading recorded errors…');
    try {
      const query = new URLSearchParams({ company_id: company.value, range: range.value });
      if (outlet.value) query.set('store_id', outlet.value);
      const reply = await readErrors<ErrorsReply>(`?${query}`, mine);
      if (read !== mine) return;
      show(reply);
      tell(outcome(reply));
    } catch (error) {
      if (read !== mine) return;
      const { status, timedOut, message } = error as ErrorsFailure;
      if (status === 401 || status === 403) show();
      const reason = timedOut ? 'The request timed out. Use Refresh errors to try again.' : message;
      tell((shown ? 'Showing the previous results. ' : '') + reason);
    }
  };

  const refresh = () => {
    if (companies.length) readResults();
    else readCompanies();
  };
  const readAfresh = () => {
    show();
    readResults();
  };
  company.addEventListener('change', () => {
    const chosen = companies.find(({ id }) => String(id) === company.value);
    draw(outlet, optionsMarkup('All outlets', chosen?.outlets ?? []));
    outlet.disabled = !chosen;
    readAfresh();
  });
  outlet.addEventListener('change', readAfresh);
  range.addEventListener('change', readAfresh);
  part('[data-refresh]').addEventListener('click', refresh);

  const clear = () => {
    read?.abort();
    companyRead?.abort();
    read = undefined;
    companyRead = undefined;
    show();
  };
  return { refresh, clear };
}
