import { faqData } from './home-faq-data';

declare global {
  var NalvoFaqData: typeof faqData | undefined;
}

// A service that writes the pages itself loads the same file as a module.
if (typeof module === 'object' && module?.exports) module.exports = faqData;
else globalThis.NalvoFaqData = faqData;
