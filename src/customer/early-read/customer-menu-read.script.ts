/*
 * Publishes takeReply globally, then starts the early requests whose replies it hands out.
 */
import { beginRead, takeReply } from './early-read';

const customerMenuRead = { takeReply };
globalThis.KuvoCustomerMenuRead = customerMenuRead;
beginRead();

declare global {
  var KuvoCustomerMenuRead: typeof customerMenuRead | undefined;
}
