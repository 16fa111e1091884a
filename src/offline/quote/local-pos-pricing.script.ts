/*
 * Puts the order quote, the `money` helper and the member benefit check on the global object as
 * two frozen records, so that scripts can call them without importing these modules.
 */
import { money } from '../../shared/money/money';
import { benefitApplies } from '../../shared/prices/member-benefit';
import { quoteOrder } from './order-quote';

const localPricing = Object.freeze({ quote: quoteOrder, money });
globalThis.KuvoLocalPricing = localPricing;

const memberCardBenefit = Object.freeze({ applies: benefitApplies });
globalThis.NalvoMemberCardBenefit = memberCardBenefit;

declare global {
  /* Prices orders on a register that works from its own database. */
  var KuvoLocalPricing: typeof localPricing | undefined;
  var NalvoMemberCardBenefit: typeof memberCardBenefit | undefined;
}
