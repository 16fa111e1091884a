import type { Store } from '../../../../src/shared/records';
import { refuseBlockedTwice } from '../../blocked-contacts';
import type { Row } from '../../demo/demo-business';
import { withoutSecrets } from '../../integration-keys';
import { furnishOutlet, requireTimeZone } from '../../new-outlet';
import type { Subsystem } from '../../subsystem';
import { auditTrail } from './audit-trail';
import { branding } from './branding';
import { onlineServices } from './online-services';
import { keepClosingTime, salesRules } from './sales-rules';
import { screenLibrary } from './screen-library';
import { settingsMap } from './settings-map';
import { timeZones } from './time-zones';

/** The company, its outlets and how they work. */
export const settings: Subsystem = {
  families: [settingsMap, branding, salesRules, auditTrail, onlineServices, screenLibrary, timeZones],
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
        if (row && row.timezone !== before?.timezone) requireTimeZone(row.timezone);
        if (row && !before) furnishOutlet(service, row as Store & Row);
      },
    },
    // records of a named kind, with fields of their own
    evaluations: { path: '/api/features/evaluations', right: 'features' },
    blacklist: { path: '/api/features/blacklist', right: 'features', required: ['name'], written: refuseBlockedTwice },
    'integration-keys': { path: '/api/integrations/api-keys', right: 'stores', shown: withoutSecrets },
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
