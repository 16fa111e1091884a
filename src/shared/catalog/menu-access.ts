import type { MenuAccess } from '../records';

/** Who may buy a product. What can't be read restricts nothing. */
export function menuAccessOf({ menu_access_json }: { menu_access_json?: string }): MenuAccess {
  try {
    const access: unknown = JSON.parse(menu_access_json || '{}');
    return access && typeof access === 'object' && !Array.isArray(access) ? access : {};
  } catch {
    return {};
  }
}
