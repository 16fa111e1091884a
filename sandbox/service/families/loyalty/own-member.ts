/*
 * Finds the stored member for the id in a request's address, after serviceId has resolved that id.
 * A member of another company gets the same answer as one that does not exist.
 */
import type { Context } from 'hono';
import { companyFor } from '../../access';
import { serviceId } from '../../device-work';
import type { MemberRow } from '../../member-book';
import type { RequestContext, Service } from '../../service';
import { notFound } from '../../service-error';

/** The member in the address, of the person's own company. */
export function memberOf(service: Service, c: Context<RequestContext>): MemberRow {
  const id = serviceId(service, c, 'members', Number(c.req.param('id')));
  const member = service.records.get<MemberRow>('members', id);
  if (member?.company_id !== companyFor(c.var.account)) throw notFound('This member');
  return member;
}
