import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import answers from '../../src/i18n/texts/five-languages.tsv';
import codeAnswers from '../../src/i18n/texts/pages/guest-answers.tsv';
import { requireTotals } from './access';
import { answerOnce } from './answer-once';
import ownAnswers from './answers.tsv';
import { approvedSettings } from './approvals';
import { besideCashier } from './cashier-proofs';
import { deviceCommands } from './device-commands';
import { deviceWorkOf, inDeviceOrder } from './device-work';
import { subsystems } from './families';
import { cut } from './faults';
import { onlyPromised } from './promised/promised-requests';
import { type Collection, collectionRoutes } from './rows/collections';
import { documentRoutes } from './rows/documents';
import { reportRoutes } from './rows/reports';
import { newRoutes, type Routes, type Service } from './service';
import { ServiceError } from './service-error';
import { requireAccount } from './session-cookie';
import { prepareStore, type Subsystem } from './subsystem';
import { wordsIn } from './texts';
import { Unanswered } from './unanswered';

/** Everything below /api and /auth, in the order in which a request passes it. */
export function serviceRoutes(service: Service, unanswered = new Unanswered(), all = subsystems): Routes {
  prepareStore(service, all);
  const routes = newRoutes();
  // What a register's database sends comes in by another request, which answers as this one does.
  routes.onError(errorReply);
  const refuse = (c: Context) => {
    unanswered.add(c.req.method, c.req.path);
    throw new ServiceError(404, 'NOT_FOUND', 'The sandbox does not answer this request yet.');
  };
  for (const path of ['/api/*', '/auth/*']) {
    routes.use(path, async (c, next) => {
      if (service.process.isDown()) return cut(c);
      if (service.maintenance)
        throw new ServiceError(503, 'KUVO_MAINTENANCE', 'The service is being worked on. Try again later.');
      return next();
    });
    // A test may bring subsystems of its own.
    if (all === subsystems) routes.use(path, onlyPromised());
  }
  for (const family of all.flatMap(({ open = [] }) => open)) routes.route('/', family(service));
  // Guests have no sign-in that could be missing, and operators one of their own.
  for (const path of ['/api/public/*', '/open-api/v1/*', '/api/zorim/*']) routes.all(path, refuse);

  routes.use('/api/*', async (c, next) => {
    const account = requireAccount(service, c);
    if (account.user.password_change_required)
      throw new ServiceError(403, 'PASSWORD_CHANGE_REQUIRED', 'Choose a new password first.');
    if (c.req.method === 'GET') requireTotals(account, c.req.path);
    c.set('account', account);
    // A main register also hands over what a lite one has made.
    const device_id = deviceWorkOf(c)?.deviceId ?? account.signIn.device_id ?? null;
    await service.changes.by({ user_id: account.user.id, device_id }, next);
  });
  routes.use('/api/*', approvedSettings(service));
  routes.use('/api/*', besideCashier(service));
  routes.use('/api/*', inDeviceOrder(service));
  routes.use('/api/*', answerOnce(service));
  routes.post('/api/pos/local-command', deviceCommands(service, routes));
  for (const family of all.flatMap(({ families = [] }) => families)) routes.route('/', family(service));
  for (const subsystem of all) for (const rows of rowRoutes(service, subsystem)) routes.route('/', rows);

  for (const path of ['/api/*', '/auth/*']) routes.all(path, refuse);
  return routes;
}

/** What a subsystem needs no code for. */
function rowRoutes(service: Service, { collections = {}, documents = {}, reports = [] }: Subsystem): Routes[] {
  return [
    ...Object.entries(collections).map(([type, collection]) =>
      collectionRoutes(service, type, collection as Collection),
    ),
    ...Object.entries(documents).map(([type, settings]) => documentRoutes(service, type, settings)),
    ...reports.map(report => reportRoutes(service, report)),
  ];
}

/** Refusals as the pages read them; anything else is a fault of the sandbox itself. */
export function errorReply(error: Error, c: Context): Response {
  if (error instanceof ServiceError) return Response.json(inLanguageOf(c, error), { status: error.status });
  console.error(error);
  const body = { error: { code: 'INTERNAL_ERROR', message: 'The service failed.', details: null } };
  return Response.json(body, { status: 500, headers: { 'X-Request-Id': randomUUID() } });
}

/** The sign-up and the boards are pages without a dictionary. */
const PLAIN_PAGES = /^\/(auth|api\/(kitchen|deliveries))\b/;

function inLanguageOf(c: Context, { body: { error } }: ServiceError): object {
  const lists = PLAIN_PAGES.test(c.req.path) ? [answers, codeAnswers] : [ownAnswers];
  return { error: { ...error, message: wordsIn(lists, c.req.header('Accept-Language'))(error.message) } };
}
