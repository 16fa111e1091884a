/** What can be done with a member's cards, in the dialog that shows them. */
export function walletControls(_wallet: object, _memberId: number): void {}
