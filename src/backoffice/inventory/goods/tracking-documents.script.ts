import { create } from './tracking-documents';

const trackingDocuments = { create };
globalThis.NalvoTrackingDocuments = trackingDocuments;

declare global {
  /** The back office's documents of goods that are sold as they are. */
  var NalvoTrackingDocuments: typeof trackingDocuments | undefined;
}
