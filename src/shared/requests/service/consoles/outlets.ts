/** One more outlet for a company that is there already. */
export interface NewOutletRequests {
  'GET /api/zorim/outlets/catalog': { reply: { data: { companies: OutletCompany[] } } };
  'POST /api/zorim/outlets': {
    sent: NewOutlet;
    /** The same `request_id` gives the same outlet, which is `reused` then. */
    reply: { data: { outlet: { name: string }; reused: boolean } };
  };
}

export interface OutletCompany {
  id: number;
  brand_name: string;
  legal_name: string;
  status: string;
  timezone?: string;
}

interface NewOutlet {
  company_id: number;
  name: string;
  address: string;
  province: string;
  city: string;
  phone: string;
  email: string;
  timezone: string;
  currency: 'IDR';
  daily_closing_time: string;
  request_id: string;
}
