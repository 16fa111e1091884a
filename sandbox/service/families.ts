import { adminApprovals } from './families/admin-approvals';
import { billMerges } from './families/bill-merges';
import { billSplits } from './families/bill-splits';
import { cashierDay } from './families/cashier-day';
import { checkoutOptions } from './families/checkout-options';
import { contexts } from './families/contexts';
import { demoPictures } from './families/demo-pictures';
import { guestQr } from './families/guest-qr';
import { health } from './families/health';
import { helpAndUsage } from './families/help-and-usage';
import { memberWallets } from './families/member-wallets';
import { menuAccess } from './families/menu-access';
import { menuPrices } from './families/menu-prices';
import { operationReasons } from './families/operation-reasons';
import { orderCancellations } from './families/order-cancellations';
import { orderPrinting } from './families/order-printing';
import { orders } from './families/orders';
import { passwords } from './families/passwords';
import { payments } from './families/payments';
import { printTasks } from './families/print-tasks';
import { publicLibrary } from './families/public-library';
import { registerData } from './families/register-data';
import { registerProfile } from './families/register-profile';
import { resources } from './families/resources';
import { session } from './families/session';
import { signIn } from './families/sign-in';
import { signUp } from './families/sign-up';
import type { Family } from './service';

// A new family of requests is a file in families/ and its name in one of these lists.

/** Answer everybody, or check by themselves who asks. */
export const openFamilies: Family[] = [health, signIn, signUp, passwords, contexts, demoPictures, publicLibrary];

/** Answer people who are signed in. */
export const signedInFamilies: Family[] = [
  session,
  resources,
  adminApprovals,
  registerProfile,
  registerData,
  operationReasons,
  // Cancelling is a change of status too, with rules of its own.
  orderCancellations,
  orders,
  helpAndUsage,
  memberWallets,
  menuAccess,
  menuPrices,
  cashierDay,
  billSplits,
  billMerges,
  guestQr,
  checkoutOptions,
  orderPrinting,
  printTasks,
  payments,
];
