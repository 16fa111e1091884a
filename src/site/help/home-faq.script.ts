/*
 * Starts the assistant once the guides, Kuvo and the button exist; otherwise the global stays
 * unset.
 */
import { createHomeFaq, type HomeFaq } from './home-faq';

declare global {
  var NalvoHomeFaq: HomeFaq | undefined;
}

const homeFaq = createHomeFaq();
if (homeFaq) globalThis.NalvoHomeFaq = homeFaq;
