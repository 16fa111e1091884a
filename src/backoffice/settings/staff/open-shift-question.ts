import type { Employee } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { ask } from '../../../shared/screen/layer';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';

type Access = Pick<Employee, 'store_ids' | 'role_profile_id' | 'active'>;

/**
 * Somebody whose register shift is open, and who may no longer work there, can't end it, and nobody else can. True when nothing
 * stands against the change, or whoever makes it knows.
 */
export async function maySetAccess(person: Partial<Employee>, next: Partial<Access>): Promise<boolean> {
  if (!person.id) return true;
  const before = person.store_ids ?? [];
  const isNewRole = !sameId(next.role_profile_id ?? 0, person.role_profile_id ?? 0);
  const isEnded = !next.active && person.active !== false && person.active !== 0;
  const lost = before.filter(id => isNewRole || isEnded || !next.store_ids?.includes(id));
  const outlets = (state.boot?.stores ?? []).filter(({ id }) => lost.includes(id));
  const open = await Promise.all(
    outlets.map(async outlet => ((await atWork(outlet.id)).some(id => sameId(id, person.id)) ? outlet : [])),
  );
  const names = open.flat().map(({ name }) => name);
  if (!names.length) return true;
  const text = tr(OPEN_SHIFT).replace('{name}', person.name ?? '');
  return askAnyway(text.replace('{outlet}', names.join(', ')));
}

/** The same for everybody whose role is about to lose the register's shifts. */
export async function mayLoseShifts(people: readonly Employee[]): Promise<boolean> {
  if (!people.length) return true;
  const open = (await Promise.all((state.boot?.stores ?? []).map(({ id }) => atWork(id)))).flat();
  const names = people.filter(person => open.some(id => sameId(id, person.id))).map(({ name }) => name);
  return !names.length || askAnyway(tr(OPEN_SHIFTS).replace('{names}', names.join(', ')));
}

function askAnyway(text: string): Promise<boolean> {
  const title = tr('Change it during the shift?');
  return ask({ host: document.body, tr, title, text, yes: tr('Change it anyway'), danger: true });
}

const OPEN_SHIFT =
  '{name} has an open register shift in {outlet}, with cash in the drawer. After this change, the shift may be closed to them: have them end it first.';

const OPEN_SHIFTS =
  'Employees with this role have an open register shift, with cash in the drawer: {names}. After this change, the shift is closed to them: have them end it first.';

/** Whose shift is open there. Only who may read reports is told of other people's shifts; for others, nothing is asked. */
async function atWork(outlet: number): Promise<unknown[]> {
  const query = `store_id=${outlet}&operator_id=all&status=open&include_summary=0&limit=200`;
  const shifts = await api<ReplyTo<'GET /api/register-shifts'>>(`/api/register-shifts?${query}`).catch(() => undefined);
  return (shifts?.data ?? []).filter(({ end_time }) => !end_time).map(({ operator_id }) => operator_id);
}
