import type { MemberCardType, Store, TopupPlan } from '../../../shared/records';
import type { CompanyRequest } from '../../../shared/screen/company-request';
import type { Services } from '../../../shared/screen/services';

type Lent = 'api' | 'can' | 'modal' | 'closeModal' | 'toast';

/** What the main page hands to the pages of cards and of their top-up plans. */
export interface CardPageContext extends Pick<Services, Lent> {
  /** The element that the page draws into. */
  host: HTMLElement;
  storeId: number;
  companyId: number;
  /** The person's own outlets. */
  accessibleStores: Pick<Store, 'id' | 'name' | 'company_id'>[];
  /** Whether the page is still the one on the screen. */
  isCurrent: () => boolean;
  money?: (amount: number) => string;
  number?: (value: number) => string;
}

export type CardStore = Pick<Store, 'id' | 'name'>;

/** One visit of the page, with what it has loaded. */
export interface CardPage {
  readonly context: CardPageContext;
  readonly money: (amount: number) => string;
  readonly number: (value: number) => string;
  cards: MemberCardType[];
  stores: CardStore[];
  plans: TopupPlan[];
  request: CompanyRequest;
  load(): Promise<void>;
  render(): Promise<void>;
  detail(id: number, known?: MemberCardType): Promise<void>;
  edit(id?: number | null, known?: MemberCardType): Promise<void>;
}

/** The outlets that take a card: all of them when it names none. */
export function outletsOf({ store_ids }: MemberCardType, stores: CardStore[]): CardStore[] {
  return store_ids.length ? stores.filter(({ id }) => store_ids.includes(id)) : stores;
}
