import type { Services, Translate } from './services';

/** The page's language for scripts of their own; the text as it stands while there is no runtime. */
export const pageText: Translate = text => globalThis.VezERIR18a?.t(text) ?? String(text ?? '');

export type CompanyRequest = <Reply>(url: string, method?: string, fields?: object) => Promise<Reply>;

/** Asks the service about what belongs to a company, not to one of its outlets. */
export function companyRequest({ api, companyId }: Pick<Services, 'api'> & { companyId: number }): CompanyRequest {
  return (url, method = 'GET', fields) => {
    const address = `${url}${url.includes('?') ? '&' : '?'}company_id=${encodeURIComponent(companyId)}`;
    return api(address, { method, ...(fields && { body: JSON.stringify(fields) }) });
  };
}
