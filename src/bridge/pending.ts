/** Reads for which the app helps out when the page's own request is slow. It doesn't yet. */
export const cloudReads = {
  canReadPosCloud: (_url: string): boolean => false,
  /** As `fetch`; `abortPrimary` cancels the page's own request once the app was faster. */
  fetchPosCloudRead: (url: string, options: RequestInit, _abortPrimary: () => void): Promise<Response> =>
    fetch(url, options),
};
