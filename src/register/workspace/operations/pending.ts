import type { CashierProfile } from '../../../shared/records';

/** The printers of item stickers, in the register's settings. */
export function printerSettings(_profile: CashierProfile): void {}

/** What can be done with a member's cards, in the dialog that shows them. */
export function walletControls(_wallet: object, _memberId: number): void {}
