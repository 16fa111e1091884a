/** A request that shall go wrong: matched by method and path, for as many times as asked. */
export interface Fault {
  /** A pattern for "METHOD /path", such as `^POST /api/orders$`. */
  match: string;
  /** Milliseconds to wait before anything else happens. */
  delay?: number;
  /** Answers with this status and error instead of asking the service. */
  fail?: {
    status: number;
    code?: string;
    message?: string;
    details?: unknown;
    /** Such as "Retry-After". */
    headers?: Record<string, string>;
  };
  /**
   * Cuts the connection before the service hears of the request, after it has done the work, or within its reply; or
   * the reply stops there, and the connection stays.
   */
  cut?: 'before' | 'after' | 'midway' | 'stall';
  /** How many requests it applies to; without a number, all until it is cleared. */
  times?: number;
}

export interface SandboxOptions {
  port: number;
  /** The SQLite file, or ":memory:". It is made with the demo business when it is missing. */
  dataFile: string;
  fresh?: boolean;
  /** Extra products, to see the register with a large catalog. */
  items?: number;
  /** How long the outlets have been selling, in place of three weeks. */
  days?: number;
  /**
   * Nothing happens by the clock: no guest's order waits for an answer, whose alarm would lie over what a test presses,
   * as would a greeting on a member's birthday, and no promotion changes a price.
   */
  quiet?: boolean;
  /** Stands before every text that the demo business, its staff and its customers typed. */
  merchantMark?: string;
  /** A folder with another main page and the script that it names, for browsers with the cookie "operations". */
  otherMainPage?: string;
  /** Gets what the service would send by e-mail, such as one-time codes. */
  onMail?: (mail: Mail) => void;
}

export interface Mail {
  to: string;
  text: string;
}

export interface DemoAccount {
  title: string;
  email: string;
  password: string;
  /** Unlocks a register. */
  pin: string | undefined;
}

export interface Sandbox {
  port: number;
  /** Where browsers open the program. */
  browserUrl: string;
  /** Where the simulated Android tablet stands. */
  tabletUrl: string;
  /** Another one, which hears the first. */
  secondTabletUrl: string;
  accounts: DemoAccount[];
  addFault(fault: Fault): void;
  clearFaults(): void;
  /** The requests so far that nobody answers yet, such as "GET /api/coupons/{id}". */
  unanswered(): string[];
  /** Where a register that prices orders itself came to other totals than the service. */
  changedTotals(): string[];
  close(): Promise<void>;
}
