import type { Subsystem } from '../../subsystem';
import { deliveryLocations } from './delivery-locations';
import { guestQueue } from './guest-queue';
import { publicMenu } from './menu/public-menu';
import { guestOrders } from './orders/guest-orders';
import { publicLibrary } from './public-library';

/** What guests see of an outlet. */
export const customer: Subsystem = { open: [publicLibrary, publicMenu, guestQueue, deliveryLocations, guestOrders] };
