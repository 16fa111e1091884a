/*
 * Publishes the membership functions as one frozen global, for page code that reaches them without
 * an import.
 */
import { cardStatus, render } from './membership-markup';
import { translate } from './membership-texts';
import { mount } from './membership-view';

const customerMembership = Object.freeze({ render, mount, cardStatus, translate });
globalThis.NalvoCustomerMembership = customerMembership;

declare global {
  var NalvoCustomerMembership: typeof customerMembership | undefined;
}
