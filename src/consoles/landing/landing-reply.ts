/**
 * One row of a breakdown. The reply built from it requires its timeline and four lists, while any
 * summary count may be missing.
 */
export interface Views {
  label: string;
  views: number;
}

/** Traffic of the service's own website. */
export interface LandingReply {
  summary: Partial<
    Record<'page_views' | 'unique_ips' | 'active_ips' | 'failed_requests' | 'local_views' | 'known_bots', number>
  >;
  until: number;
  timeline: { time: number; views: number }[];
  pages: Views[];
  sources: Views[];
  devices: Views[];
  countries: Views[];
}
