import type { Employee, Permissions } from '../../../shared/records';
import { titleCase } from '../../../shell/texts/name-text';

/** A role that a company made itself. */
interface RoleProfile {
  id: number;
  name: string;
  /** A JSON record of what it allows. */
  permissions_json?: string | null;
}

/** What a role allows; nothing when its text is broken. */
export function parseRolePermissions({ permissions_json }: Partial<RoleProfile> = {}): Permissions {
  try {
    const parsed: unknown = JSON.parse(permissions_json || '{}');
    return isRecord(parsed) ? (parsed as Permissions) : {};
  } catch {
    return {};
  }
}

export function rolePermissionCount(permissions: Permissions): number {
  const flags = Object.values(permissions).flatMap(actions => (isRecord(actions) ? Object.values(actions) : []));
  return flags.filter(flag => flag === true).length;
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The first word, and the others. */
export function employeeNameParts(name = ''): { first: string; last: string } {
  const [first = '', ...others] = name.trim().split(/\s+/);
  return { first, last: others.join(' ') };
}

export function employeeRoleName(user: Employee, roles: readonly RoleProfile[]): string {
  if (user.role === 'admin_store') return 'Store admin · all company permissions';
  return roles.find(({ id }) => id === user.role_profile_id)?.name || titleCase(user.role);
}
