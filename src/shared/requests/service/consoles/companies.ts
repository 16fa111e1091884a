/** A company that a view of the console offers, with its outlets. */
export interface CompanyChoice<Outlet = OutletChoice> {
  id: number;
  name: string;
  outlets: Outlet[];
}

export interface OutletChoice {
  id: number;
  name: string;
}

/** An outlet that is offered even when it is closed. */
export interface OutletState extends OutletChoice {
  active: boolean;
}
