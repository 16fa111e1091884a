import type { Subsystem } from '../../subsystem';
import { deliveryLocations } from './delivery-locations';
import { guestQueue } from './guest-queue';
import { guestReservations } from './guest-reservations';
import { guestReviews } from './guest-reviews';
import { memberAccount } from './membership/member-account';
import { memberSignIn } from './membership/member-sign-in';
import { publicMenu } from './menu/public-menu';
import { guestOrders } from './orders/guest-orders';
import { publicLibrary } from './public-library';

/** What guests see of an outlet. */
export const customer: Subsystem = {
  open: [
    publicLibrary,
    publicMenu,
    guestQueue,
    deliveryLocations,
    guestOrders,
    memberSignIn,
    memberAccount,
    guestReservations,
    guestReviews,
  ],
};
