import { type Account, isOperator } from '../../../accounts';
import { ServiceError } from '../../../service-error';

/** The platform's own staff. */
export function requireProvider({ user }: Account): void {
  if (!isOperator(user)) refuse();
}

/** Those of them who may do everything. */
export function requireSystemOwner({ user }: Account): void {
  if (user.role !== 'admin_it_provider') refuse();
}

function refuse(): never {
  throw new ServiceError(403, 'PROVIDER_FORBIDDEN', 'Your account may not do this.');
}
