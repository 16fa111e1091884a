/*
 * Takes a finished initial cutover through provisioning administrators, testing their sign-in,
 * recording an acceptance and opening the tenants. Each route first loads the run, its tenants and
 * a freshly computed readiness, so the steps are tied together by stored state and not by memory.
 * That state is the staged users, the acceptance kept under the run's public id, and the
 * activation mark on the run. Accepting needs a proven administrator for each company, and
 * activating needs the acceptance as well.
 */
import type { Context } from 'hono';
import type {
  ActivationReadiness,
  StatusTuple,
  TupleKind,
} from '../../../../../src/shared/requests/service/migration/launch';
import type { UserRow } from '../../../accounts';
import { bodyFields } from '../../../request-body';
import { hashSecret, secretMatches } from '../../../secrets';
import { type Family, newRoutes, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import type { OldCompany, OldShop } from '../runs/old-companies';
import { RunBook } from '../runs/run-book';
import type { StoredRun } from '../runs/run-record';
import { openTenants, type Tenants, tenantsOf } from './tenants';

const PATH = '/api/zorim/migrations/runs/:id';
const ACCEPTANCES = 'migration-acceptance';
const SHORTEST_PASSWORD = 8;

/**
 * What was decided for one run. The decisions say, for companies and shops apart, whether tenants
 * with a given old status open.
 */
interface Acceptance {
  review_artifact: string;
  /** By the key of the tuple. */
  decisions: Record<TupleKind, Record<string, boolean>>;
  /**
   * Null from the acceptance until the activation. A time here is enough for readiness to answer
   * "activated".
   */
  activated_time: number | null;
}

/** A staged administrator, who proves that somebody can sign in before the outlets open. */
interface StagedOperator extends UserRow {
  /**
   * The public id of the run, by which operatorsOf finds its administrators again.
   */
  staged_by: string;
  proven?: boolean;
}

/** Opening a final cutover in one step, after everything has been proven and decided. */
export const stagedActivation: Family = service => {
  const { records, values } = service;
  const runs = new RunBook(service);
  // Every route goes through here, so none of them works on a run of another mode or on one that
  // is still going: those get a 409.
  const stage = async (c: Context) => {
    const run = runs.find(c.req.param('id')!);
    const { status, run_mode } = runs.read(run);
    if (run_mode !== 'initial_cutover' || status !== 'completed')
      throw new ServiceError(409, 'DODAVIV_NOT_STAGED', 'Only a finished cutover can be activated in one step.');
    const tenants = await tenantsOf(service, run);
    return { run, tenants, readiness: readinessOf(service, run, tenants) };
  };
  const refuse = (code: string, message: string): never => {
    throw new ServiceError(409, code, message);
  };
  return newRoutes()
    .get(`${PATH}/activation`, async c => ({ data: (await stage(c)).readiness }))
    .post(`${PATH}/operators`, async c => {
      const { run, tenants } = await stage(c);
      const operator = await operatorFrom(service, await bodyFields(c), tenants);
      records.create('users', { ...operator, staged_by: run.public_id });
      c.status(201);
      return { data: {} };
    })
    .post(`${PATH}/operators/:user/test`, async c => {
      const { run } = await stage(c);
      const { password, pos_pin } = await bodyFields(c);
      const operator = operatorsOf(service, run).find(({ id }) => id === Number(c.req.param('user')));
      if (!operator) throw notFound('This administrator');
      // A missing password or PIN is compared as an empty string. One refusal covers both, so the
      // answer doesn't tell which of them was wrong.
      const isRight =
        (await secretMatches(String(password ?? ''), operator.password_hash)) &&
        (await secretMatches(String(pos_pin ?? ''), operator.pos_pin_hash ?? ''));
      if (!isRight) refuse('DODAVIV_PROOF_FAILED', 'The password or the PIN is not right.');
      records.change('users', operator, { proven: true });
      return { data: {} };
    })
    .post(`${PATH}/accept`, async c => {
      const { run, readiness } = await stage(c);
      const { confirmation, review_artifact, status_semantics } = await bodyFields(c);
      // The missing acceptance is what this request is about to supply, so it can't hold it up.
      // Any other blocker refuses with its own code and message.
      const open = readiness.blockers!.find(({ code }) => code !== 'ACCEPTANCE_MISSING');
      if (open) refuse(open.code!, open.message!);
      if (confirmation !== `ACTIVATE ${run.public_id}`)
        refuse('DODAVIV_CONFIRMATION_INVALID', `Type ACTIVATE ${run.public_id} exactly as it stands.`);
      if (!review_artifact) refuse('DODAVIV_REVIEW_MISSING', 'Name the evidence or ticket that was reviewed.');
      const semantics = status_semantics as Record<TupleKind, { values: Fields; active: boolean }[]>;
      // Turns the list into a lookup: values {"state":1} with active true become the entry
      // '{"state":1}': true. Activation looks up the old status by the same kind of key, so the
      // values have to come back with their fields in the order in which readiness gave them.
      const decided = (kind: TupleKind) =>
        Object.fromEntries(semantics[kind].map(({ values: found, active }) => [keyOf(found), active]));
      const acceptance: Acceptance = {
        review_artifact: String(review_artifact),
        decisions: { enterprise: decided('enterprise'), shop: decided('shop') },
        activated_time: null,
      };
      values.set(ACCEPTANCES, run.public_id, acceptance);
      return { data: {} };
    })
    .post(`${PATH}/activate`, async c => {
      const { run, tenants, readiness } = await stage(c);
      // Ready implies that an acceptance is stored, which is why the next line can count on it. A
      // run that is already activated is refused here too, so it isn't opened twice.
      if (readiness.status !== 'ready') refuse('DODAVIV_NOT_READY', 'Accept the staged activation first.');
      const acceptance = values.get<Acceptance>(ACCEPTANCES, run.public_id)!;
      const { enterprise, shop } = acceptance.decisions;
      // Only companies have a shops field, which picks the lookup. A status without a decision
      // yields undefined and therefore stays closed.
      const staysClosed = (old: OldCompany | OldShop) => !('shops' in old ? enterprise : shop)[keyOf(old.status)];
      // Go-live hands over its chosen administrators where this passes an empty list: here they
      // exist as staged users already. The tenants open before anything is recorded, so if this
      // throws, the run doesn't count as activated.
      openTenants(service, tenants, [], staysClosed);
      values.set(ACCEPTANCES, run.public_id, { ...acceptance, activated_time: service.now() });
      runs.mark(run, { activation: { status: 'activated' } });
      return { data: {} };
    });
};

function readinessOf(service: Service, run: StoredRun, tenants: Tenants): ActivationReadiness {
  const operators = operatorsOf(service, run);
  const acceptance = service.values.get<Acceptance>(ACCEPTANCES, run.public_id);
  // Gives at most one blocker per company. One proven administrator is enough: with two of them
  // and one proven, the company blocks nothing.
  const blockers = tenants.companies.flatMap(({ company }) => {
    const own = operators.filter(({ company_id }) => company_id === company.id);
    if (own.some(({ proven }) => proven)) return [];
    return own.length
      ? [{ code: 'OPERATOR_UNPROVEN', message: `Test the new administrator of ${company.brand_name}.` }]
      : [{ code: 'OPERATOR_MISSING', message: `Provision an administrator for ${company.brand_name}.` }];
  });
  if (!acceptance) blockers.push({ code: 'ACCEPTANCE_MISSING', message: 'Record the acceptance.' });
  // Either record counts. The mark on the run is also set by go-live, so a run that was opened
  // there shows as activated here without any acceptance.
  const isDone = !!acceptance?.activated_time || run.marks.activation?.status === 'activated';
  // Undefined without an acceptance or for a status that nobody decided on; the intent below shows
  // both as not active.
  const decision = (kind: TupleKind, old: OldCompany | OldShop) => acceptance?.decisions[kind][keyOf(old.status)];
  return {
    status: isDone ? 'activated' : blockers.length ? 'blocked' : 'ready',
    public_id: run.public_id,
    staged_tenants: {
      companies: tenants.companies.map(({ old, company }) => ({
        target_company_id: company.id,
        target_company_public_id: `company-${company.id}`,
        name: old.name,
        source_enterprise_id: old.id,
        status: String(company.status),
      })),
      stores: tenants.stores.map(({ old, store }) => ({
        target_store_public_id: String(store.public_id),
        name: old.name,
        source_shop_id: old.id,
        active: store.active ? 1 : 0,
      })),
    },
    eligible_operators: operators.map(({ id, name, email, company_id, pos_pin_hash, proven }) => ({
      id,
      name,
      email,
      target_company_id: company_id,
      deleted: false,
      active: true,
      email_verified: true,
      has_pos_pin: !!pos_pin_hash,
      proofs: proven ? [{ current: true }] : [],
    })),
    blockers: isDone ? [] : blockers,
    observed_status_tuples: {
      enterprise: tuplesOf(tenants.companies.map(({ old }) => old)),
      shop: tuplesOf(tenants.stores.map(({ old }) => old)),
    },
    tenant_intent: acceptance && {
      companies: tenants.companies.map(({ old }) => ({
        status_tuple_key: keyOf(old.status),
        active: !!decision('enterprise', old),
      })),
      stores: tenants.stores.map(({ old }) => ({
        status_tuple_key: keyOf(old.status),
        requested_active: !!decision('shop', old),
      })),
    },
    acceptance: acceptance ? { ...acceptance, status: isDone ? 'activated' : 'accepted' } : null,
  };
}

/**
 * The order of fields is part of the key: {"a":1,"b":2} and {"b":2,"a":1} are two different
 * tuples.
 */
function keyOf(values: Fields): string {
  return JSON.stringify(values);
}

/**
 * Groups tenants by equal status, in the order in which each status first appears. Three shops of
 * which two share a status give two tuples, with counts of 2 and 1. The values are parsed back
 * from the key, so they keep its order of fields.
 */
function tuplesOf(rows: { status: Fields }[]): StatusTuple[] {
  const keys = [...new Set(rows.map(({ status }) => keyOf(status)))];
  return keys.map(tuple_key => ({
    tuple_key,
    values: JSON.parse(tuple_key) as Fields,
    tenant_count: rows.filter(({ status }) => keyOf(status) === tuple_key).length,
  }));
}

function operatorsOf({ records }: Service, { public_id }: StoredRun): StagedOperator[] {
  return records.list<StagedOperator>('users', { where: { staged_by: public_id } });
}

async function operatorFrom(service: Service, fields: Fields, { companies }: Tenants): Promise<Fields> {
  const [name, email] = [
    String(fields.name ?? '').trim(),
    String(fields.email ?? '')
      .trim()
      .toLowerCase(),
  ];
  // The PIN is checked as text, so leading zeros count: "0420" passes, while the number 420 turns
  // into "420" and fails.
  const [password, pin] = [String(fields.password ?? ''), String(fields.pos_pin ?? '')];
  const company = companies.find(one => one.company.id === Number(fields.target_company_id))?.company;
  // All checks are evaluated first and the first true one is reported, so their order decides
  // which message appears. That is also why the company may still be undefined here; past the
  // throw it is known to exist.
  const faults: [isWrong: boolean, message: string][] = [
    [!company, 'Choose one of the staged companies.'],
    [!name || !email.includes('@'), 'Enter a name and an email address.'],
    [service.records.count('users', { where: { email } }) > 0, 'Somebody else signs in with this email address.'],
    [password.length < SHORTEST_PASSWORD, `Choose a password of at least ${SHORTEST_PASSWORD} characters.`],
    [!/^\d{4}$/.test(pin), 'The PIN has four digits.'],
  ];
  const fault = faults.find(([isWrong]) => isWrong);
  if (fault) throw new ServiceError(422, 'DODAVIV_OPERATOR_INVALID', fault[1]);
  // Only the hashes of the password and the PIN go into the record. The caller adds staged_by,
  // without which the user wouldn't be found as an administrator of the run.
  return {
    name,
    email,
    company_id: company!.id,
    role: 'admin_store',
    active: true,
    password_hash: await hashSecret(password),
    pos_pin_hash: await hashSecret(pin),
  };
}
