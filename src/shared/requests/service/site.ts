/** A company as its public page shows it. */
export interface CompanyLanding {
  company: { brand_name: string; business_type?: string; website_url?: string | null };
  /** Those that are open to guests. */
  stores: LandingStore[];
  branding: LandingColours & { logo?: { url: string; alt_text?: string } | null };
  terminology: { catalog_label: string };
}

type LandingColours = { [Name in 'primary' | 'secondary' | 'accent' | 'background' as `${Name}_color`]?: string };

export interface LandingStore {
  public_id: string;
  name: string;
  address?: string | null;
  phone?: string | null;
  timezone?: string | null;
}

/** What the page about the open API shows of an operation. */
export interface ApiOperation {
  tags?: unknown[];
  summary?: string;
  'x-required-scope'?: string;
}

/** What everybody may ask, from the service's own website. */
export interface SiteRequests {
  'GET /api/public/landing-page/{slug}': { reply: CompanyLanding };
  /** Pages stay closed while the service is being worked on. */
  'GET /maintenance/status': { reply: { version: string; active: boolean } };
  /** An OpenAPI document; its paths hold operations by their methods. */
  'GET /open-api/openapi.json': { reply: { paths: Record<string, Record<string, ApiOperation>> } };
}
