/*
 * Runs the form that adds an outlet to a company and keeps a retry from making the same outlet
 * twice. The companies are read first, and the form appears when they are there. Each submission
 * carries a request id that stays the same through failures, and the fields sent under it are
 * remembered, so a reply about an earlier attempt can be told from one about the present form.
 * Resetting, or learning that an earlier attempt had succeeded, starts a new id. Mounting again on
 * the same host keeps what was typed.
 */
import { draw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { OutletCompany } from '../../shared/requests/service/consoles/outlets';
import { lockControls } from '../../shared/screen/layer';
import { newUuid } from '../../shared/uuid';
import { companyOptions, VIEW } from './outlets-markup';

interface OutletsController {
  /** Until the view is left: late replies change nothing after that. */
  active: boolean;
  /**
   * Marks the view as left; a request under way is not cancelled, but its outcome is no longer
   * shown.
   */
  clear(): void;
  /** Reads the companies again if that has failed. */
  retry(): void;
}

/**
 * The controller is kept on the element itself, so a second mount on it finds the first.
 */
type Host = HTMLElement & { _outlets?: OutletsController };

const request = moduleRequest(
  '/api/zorim/outlets',
  'The outlet request failed.',
  'The server could not finish this request. Try again with the same form.',
);
const FILL_IN = 'Fill in the details of the new outlet.';
const RETAINED = ' Your form is retained; retrying it will not duplicate a completed request.';

const NOT_SENT =
  'What you changed since then has not been sent. Press “Create outlet” again if you need the outlet in the form as well.';

/**
 * What the form itself supplies; currency and request id are added when it is sent.
 */
type Fields = Omit<SentTo<'POST /api/zorim/outlets'>, 'currency' | 'request_id'>;

/** Adds an outlet to a company. What is typed stays while the view is open, also when it is opened again. */
export function mount(host: Host): void {
  // A view that is still active is not drawn again, as that would empty the form.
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
  let companies: OutletCompany[] = [];
  let hasFailed = false;
  // Bars a second send and a reset while a request runs.
  let isBusy = false;
  // Set once the form's own outlet exists; submitting does nothing then until a reset.
  let isDone = false;
  /** Names this form until an answer comes, however often it is sent. */
  let requestId = newUuid();
  /** What went out under that name: one that was thought lost can have made its outlet. */
  let sent: Fields[] = [];

  const tell = (message: string, isError = false) => {
    const status = part('[data-status]');
    status.textContent = message;
    status.classList.toggle('error', isError);
  };

  // Both change together, because the list describes what went out under the current id alone.
  const renew = () => {
    requestId = newUuid();
    sent = [];
  };

  const companyName = (id: number) => {
    const { brand_name = '', legal_name = '' } = companies.find(known => known.id === id) ?? {};
    return brand_name || legal_name;
  };

  const reset = () => {
    // A new id in the middle of a request would part its reply from the fields it belongs to.
    if (isBusy) return;
    form.reset();
    renew();
    isDone = false;
    result.hidden = true;
    form.hidden = false;
    tell(FILL_IN);
  };

  const readCompanies = async () => {
    hasFailed = false;
    tell('Loading companies…');
    try {
      const catalog = await request<DataOf<'GET /api/zorim/outlets/catalog'>>('/catalog');
      if (!controller.active) return;
      ({ companies } = catalog);
      // The options go in before the reset, which then selects the empty first one and shows the
      // form.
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
    // Must be read before the controls are locked, since form data leaves out disabled controls.
    // The select yields text, and the id is sent as a number.
    const fields = { ...Object.fromEntries(new FormData(form)), company_id: Number(company.value) } as Fields;
    const body: SentTo<'POST /api/zorim/outlets'> = { ...fields, currency: 'IDR', request_id: requestId };
    // Noted before the outcome is known, as a request whose reply is lost may still have been
    // carried out.
    sent.push(fields);
    isBusy = true;
    const unlock = lockControls(form);
    create.textContent = 'Creating outlet…';
    tell('The outlet is being created.');
    try {
      const { outlet, reused } = await request<DataOf<'POST /api/zorim/outlets'>>('', body);
      // A reused answer may belong to any earlier attempt, so the attempts are searched by name,
      // trimmed before the comparison. After "Cikini" and then "Cikini 2" under one id, the answer
      // "Cikini" finds the first.
      const alike = reused ? sent.filter(one => one.name.trim() === outlet.name) : [];
      // A fresh outlet, or a name that matches no attempt, falls back to the present fields.
      const [made = fields] = alike;
      // Where one name was tried in two companies, nobody can tell here which of them has it.
      const isSure = alike.every(({ company_id }) => company_id === made.company_id);
      const name = isSure ? `${outlet.name} · ${companyName(made.company_id)}` : outlet.name;
      // Compares as text, which works because both objects were built from the same form in the
      // same order of keys.
      const hasChanged = JSON.stringify(made) !== JSON.stringify(fields);
      isDone = !hasChanged;
      if (!controller.active) return;
      if (hasChanged) {
        // The old id would bring the same old outlet again; a new one lets the changed form make
        // its own.
        renew();
        tell(`An earlier request had made this outlet already: ${name}. ${NOT_SENT}`, true);
        return;
      }
      part('[data-outlet]').textContent = name;
      form.hidden = true;
      result.hidden = false;
      tell(
        reused
          ? 'An earlier request had been completed already. This is the outlet that it made.'
          : 'The outlet is saved. It can sell as soon as it has a menu.',
      );
      result.scrollIntoView({ block: 'start' });
    } catch (failure) {
      // A refused attempt is taken off the list again. It is the last one, since no other can
      // start meanwhile. The id stays, as it does after other failures.
      if (isRefusal(failure)) sent.pop();
      if (controller.active) tell(failureSentence(failure) + RETAINED, true);
    } finally {
      // Also runs after the early returns above, so the form is unlocked on each way out.
      isBusy = false;
      unlock();
      create.textContent = 'Create outlet';
    }
  };

  // Suggests the chosen company's time zone and replaces what was typed in that field; a company
  // without one gets Asia/Jakarta.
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
      // Reads again only after a failed read, because a successful one resets the form and would
      // wipe what was typed.
      if (hasFailed) void readCompanies();
    },
  };
  // Started once the controller exists, which the read consults when its reply arrives.
  void readCompanies();
  return controller;
}
