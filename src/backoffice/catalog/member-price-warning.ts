/*
 * Puts one hidden warning line into the price block of a form and shows it while a member price is
 * zero or above the general price beside it. Each event recomputes the text from the fields as
 * they stand, so no state is kept between events. Both checks read their pair of fields through
 * one shared comparison.
 */
import { html, nodesOf } from '../../shared/page/html';
import { amountIn } from '../../shared/screen/fields';
import { tr } from '../../shell/texts/language';

const GENERAL = '[name="sell_price"], .catalog-option-general, .catalog-variant-general';
const MEMBER = '[name="member_price"], .catalog-option-member, .catalog-variant-member';

const MORE = 'Members pay more than other guests here. Lower the member price, or leave it empty.';
const NOTHING = 'Members pay nothing here. For the general price, leave the member price empty.';

/**
 * A member price counts as it was typed. Often only the general one was lowered, and nobody meant members to pay more; and
 * many type 0 for none.
 */
export function warnOfMemberPrices(form: HTMLFormElement): void {
  const prices = form.querySelector('.prices, .combo-prices');
  if (!prices) return;
  prices.append(nodesOf(html`<p class="note warn" role="status" data-member-warning hidden></p>`));
  const warning = prices.querySelector<HTMLElement>('[data-member-warning]')!;
  const follow = () => {
    const fields = [...prices.querySelectorAll<HTMLInputElement>(MEMBER)];
    // One free member price outweighs higher ones in other rows: with 0 against 20000 in one row
    // and 9000 against 8000 in another, the text is NOTHING.
    const text = fields.some(isFree) ? NOTHING : fields.some(isHigher) && MORE;
    warning.hidden = !text;
    warning.textContent = text ? tr(text) : '';
  };
  for (const change of ['input', 'change']) form.addEventListener(change, follow);
  // The press adds or removes a row first.
  form.addEventListener('click', () => setTimeout(follow));
  follow();
}

const isHigher = (member: HTMLInputElement) => compare(member, (own, usual) => own > usual);
const isFree = (member: HTMLInputElement) => compare(member, (own, usual) => own === 0 && usual > 0);

function compare(member: HTMLInputElement, isWrong: (own: number, usual: number) => boolean): boolean {
  const general = member.closest('.sheet-row, .field-pair')!.querySelector<HTMLInputElement>(GENERAL)!;
  const [own, usual] = [amountIn(member), amountIn(general)];
  // An empty field is no price, so it must be ruled out before Number turns it into 0. Rows inside
  // a hidden element don't count.
  return !member.closest('[hidden]') && own !== '' && usual !== '' && isWrong(Number(own), Number(usual));
}
