export interface LandingRequests {
  'GET /api/zorim/landing-analytics': {
    /** `range` is "1h", "24h", "7d" or "30d"; `include_local=0` leaves out the service's own machine. */
    query: 'range' | 'include_local';
    reply: { data: LandingReply };
  };
}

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
