import { draw } from '../../shared/html';
import { lockControls } from '../../shared/screen/layer';
import { newUuid } from '../../shared/uuid';
import { type CompanyRow, companyOptions, VIEW } from './outlets-markup';

interface OutletsController {
  /** Until the view is left: late replies change nothing after that. */
  active: boolean;
  clear(): void;
  /** Reads the companies again if that has failed. */
  retry(): void;
}

type Host = HTMLElement & { _outlets?: OutletsController };

interface Created {
  outlet: { name: string };
  /** An earlier request had made it already. */
  reused: boolean;
}

const BASE = '/api/zorim/outlets';
const FILL_IN = 'Fill in the details of the new outlet.';
const RETAINED = ' Your form is retained; retrying it will not duplicate a completed request.';

/** Resolves with the reply's data. The view tells of every failure itself, that of an ended session too. */
async function request<Data>(path: string, body?: object): Promise<Data> {
  const reply = await fetch(BASE + path, {
    credentials: 'same-origin',
    headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  const content = await reply.json().catch(() => {
    throw new Error('The server could not finish this request. Try again with the same form.');
  });
  if (!reply.ok) throw new Error(content?.error?.message || 'The outlet request failed.');
  return content.data;
}

/** Adds an outlet to a company. What is typed stays while the view is open, also when it is opened again. */
export function mount(host: Host): void {
  if (host._outlets?.active) host._outlets.retry();
  else host._outlets = build(host);
}

function build(host: HTMLElement): OutletsController {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const form = part<HTMLFormElement>('form');
  const result = part('.new-outlet-result');
  const create = part<HTMLButtonElement>('[type="submit"]');
  const company = part<HTMLSelectElement>('[name="company_id"]');
  let companies: CompanyRow[] = [];
  let hasFailed = false;
  let isBusy = false;
  let isDone = false;
  /** Names this filled form, however often it is sent. */
  let requestId = newUuid();

  const tell = (message: string, isError = false) => {
    const status = part('[data-status]');
    status.textContent = message;
    status.classList.toggle('error', isError);
  };

  const reset = () => {
    if (isBusy) return;
    form.reset();
    requestId = newUuid();
    isDone = false;
    result.hidden = true;
    form.hidden = false;
    tell(FILL_IN);
  };

  const readCompanies = async () => {
    hasFailed = false;
    tell('Loading companies…');
    try {
      const catalog = await request<{ companies: CompanyRow[] }>('/catalog');
      if (!controller.active) return;
      ({ companies } = catalog);
      draw(company, companyOptions(companies));
      reset();
    } catch (failure) {
      if (!controller.active) return;
      hasFailed = true;
      tell((failure as Error).message, true);
    }
  };

  const send = async () => {
    if (isBusy || isDone) return;
    const fields = Object.fromEntries(new FormData(form));
    const body = { ...fields, company_id: Number(company.value), currency: 'IDR', request_id: requestId };
    isBusy = true;
    const unlock = lockControls(form);
    create.textContent = 'Creating outlet…';
    tell('The outlet is being created.');
    try {
      const { outlet, reused } = await request<Created>('', body);
      isDone = true;
      if (!controller.active) return;
      part('[data-outlet]').textContent = outlet.name;
      form.hidden = true;
      result.hidden = false;
      tell(
        reused
          ? 'An earlier request had been completed already. This is the outlet that it made.'
          : 'The outlet is saved. It can sell as soon as it has a menu.',
      );
      result.scrollIntoView({ block: 'start' });
    } catch (failure) {
      if (controller.active) tell((failure as Error).message + RETAINED, true);
    } finally {
      isBusy = false;
      unlock();
      create.textContent = 'Create outlet';
    }
  };

  company.addEventListener('change', () => {
    const chosen = companies.find(({ id }) => String(id) === company.value);
    part<HTMLInputElement>('[name="timezone"]').value = chosen?.timezone || 'Asia/Jakarta';
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    void send();
  });
  part('[data-clear]').addEventListener('click', reset);
  part('[data-another]').addEventListener('click', reset);

  const controller: OutletsController = {
    active: true,
    clear: () => {
      controller.active = false;
    },
    retry: () => {
      if (hasFailed) void readCompanies();
    },
  };
  void readCompanies();
  return controller;
}
