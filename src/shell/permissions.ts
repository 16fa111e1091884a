import type { PermissionAction, Resource } from '../shared/records';
import { state } from './state';

export function can(resource: Resource, action: PermissionAction = 'read'): boolean {
  return state.boot?.permissions[resource]?.[action] === true;
}

/** May change the register's settings and prices without an admin's PIN. */
export function posDirectEdit(resource: Resource): boolean {
  return !!state.boot && state.boot.user.role !== 'staff' && can(resource, 'update');
}

/** The register offers its line price editor. */
export function posCanEditPrices(): boolean {
  return can('pos') && (can('orders', 'create') || can('item_prices', 'update'));
}
