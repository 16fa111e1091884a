import { offline } from '../../subsystems';
import { showPosAccountInUse } from '../account/account-in-use';
import { signInAgain } from '../account/session-renewal';
import { androidPosHost } from '../android-host';
import { toast } from '../dialogs/notices';
import type { ApiError } from '../request/api-error';

/** How far a start has come, as far as its failures ask. */
export interface Start {
  chooseContext: boolean;
  /** Nobody has worked on this register yet. */
  unsignedRegister: boolean;
}

/** Ends a failed start in offline mode, on the sign-in screen, or with the reason. */
export async function showStartFailure(failure: unknown, { chooseContext, unsignedRegister }: Start): Promise<void> {
  const disconnected =
    offline.offlineNetworkFailure(failure) || (androidPosHost() && offline.posGatewayUnavailable(failure));
  if (disconnected && !chooseContext && (await offline.activateOfflineMode(failure))) {
    await offline.finishOfflineBootstrap();
    return;
  }
  const { status, code, message } = failure as ApiError;
  if (status === 401 || (unsignedRegister && disconnected)) signInAgain();
  else if (code === 'POS_ACCOUNT_IN_USE') {
    signInAgain();
    showPosAccountInUse(failure);
  } else if (code === 'PASSWORD_CHANGE_REQUIRED') signInAgain('temporary-password');
  else {
    globalThis.KuvoAppStartup?.fail(message);
    toast(message, 'error');
  }
}
