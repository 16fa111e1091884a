/*
 * Puts the settings area together for the service: the route families, and descriptions of the
 * records that are kept as collections or as documents. Rules that go beyond a right or a required
 * field sit in the written hooks, which receive the row and, for outlets, what it was before. A
 * closing time stands both in an outlet's record and in its sales settings, so each side has a
 * hook that copies it to the other.
 */
import { type BlockedRow, keysOf } from '../../blocked-contacts';
import { furnishOutlet, requireTimeZone } from '../../new-outlet';
import type { Write } from '../../rows/collections';
import { ServiceError } from '../../service-error';
import type { Subsystem } from '../../subsystem';
import { auditTrail } from './audit-trail';
import { branding } from './branding';
import { integrationKeys } from './integration-keys';
import { onlineServices } from './online-services';
import { keepClosingTime, salesRules, takeClosingTime } from './sales-rules';
import { screenLibrary } from './screen-library';
import { settingsMap } from './settings-map';
import { timeZones } from './time-zones';

/** One row for each contact: whoever removes it from the list lets it in again. */
function refuseBlockedTwice({ service: { records }, row }: Write): void {
  // A write may come without a row, and then there is no contact to compare.
  if (!row) return;
  const own = keysOf((row as BlockedRow).data);
  // Only the same outlet's list is searched, and the row itself is left out, or saving an existing
  // contact again would clash with its own keys. One shared key is enough to refuse.
  const others = records
    .list<BlockedRow>('blacklist', { store: Number(row.store_id) })
    .filter(({ id }) => id !== row.id);
  if (others.some(({ data }) => keysOf(data).some(key => own.includes(key))))
    throw new ServiceError(409, 'CONTACT_BLOCKED', 'This contact is blocked already.');
}

/** The company, its outlets and how they work. */
export const settings: Subsystem = {
  families: [settingsMap, branding, salesRules, auditTrail, integrationKeys, onlineServices, screenLibrary, timeZones],
  collections: {
    stores: {
      right: 'stores',
      publicId: true,
      required: ['name', 'timezone'],
      fields: {
        active: 'flag',
        attendance_enabled: 'flag',
        attendance_radius_m: 'number',
        attendance_latitude: 'number',
        attendance_longitude: 'number',
      },
      written: ({ service, row, before }) => {
        // For a new outlet before is undefined, so a time zone it brings is checked as well. This
        // comes ahead of furnishOutlet, so that a refused zone stops the hook before anything is
        // furnished.
        if (row && row.timezone !== before?.timezone) requireTimeZone(row.timezone);
        // No earlier state means that the outlet is new; later saves must not furnish it again.
        if (row && !before) furnishOutlet(service, row);
        // Only a closing time that differs is passed on, so saving other fields of the outlet
        // leaves its sales settings alone.
        if (row && before && row.daily_closing_time !== before.daily_closing_time) takeClosingTime(service, row);
      },
    },
    // records of a named kind, with fields of their own
    evaluations: { path: '/api/features/evaluations', right: 'features' },
    blacklist: { path: '/api/features/blacklist', right: 'features', required: ['name'], written: refuseBlockedTwice },
  },
  documents: {
    companies: { path: '/api/company', of: 'company', right: 'stores' },
    'payment-methods': { path: '/api/payment-methods', right: 'settings' },
    'customer-menu-profiles': { path: '/api/customer-menu-profile', right: 'settings' },
    'delivery-rules': { path: '/api/delivery-settings', right: 'settings' },
    'sales-settings': { path: '/api/sales-settings', right: 'settings', written: keepClosingTime },
  },
  indexes: { settings: ['store_id'] },
};
