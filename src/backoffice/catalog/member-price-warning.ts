import { html, nodesOf } from '../../shared/page/html';
import { amountIn } from '../../shared/screen/fields';
import { tr } from '../../shell/texts/language';

const GENERAL = '[name="sell_price"], .catalog-option-general, .catalog-variant-general';
const MEMBER = '[name="member_price"], .catalog-option-member, .catalog-variant-member';

/** A member price counts as it was typed. Often only the general one was lowered, and nobody meant members to pay more. */
export function warnOfMemberPrices(form: HTMLFormElement): void {
  const prices = form.querySelector('.prices, .combo-prices');
  if (!prices) return;
  const text = tr('Members pay more than other guests here. Lower the member price, or leave it empty.');
  prices.append(nodesOf(html`<p class="note warn" role="status" data-member-warning hidden>${text}</p>`));
  const warning = prices.querySelector<HTMLElement>('[data-member-warning]')!;
  const follow = () => {
    warning.hidden = ![...prices.querySelectorAll<HTMLInputElement>(MEMBER)].some(isHigher);
  };
  for (const change of ['input', 'change']) form.addEventListener(change, follow);
  // The press adds or removes a row first.
  form.addEventListener('click', () => setTimeout(follow));
  follow();
}

function isHigher(member: HTMLInputElement): boolean {
  const general = member.closest('.sheet-row, .field-pair')!.querySelector<HTMLInputElement>(GENERAL)!;
  const [own, usual] = [amountIn(member), amountIn(general)];
  return !member.closest('[hidden]') && own !== '' && usual !== '' && Number(own) > Number(usual);
}
