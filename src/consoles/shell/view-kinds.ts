/** What the script of a view publishes. */
export interface ConsoleModule {
  mount(host: HTMLElement): unknown;
}

/** One view of the console. Its button and its panel stand in the page, which the service serves. */
export interface View {
  name: string;
  /** "#name" in the address opens it: everywhere, or only outside the migration workspace. */
  hash?: 'everywhere' | 'in console';
  /** The address still counts when somebody has to sign in first. */
  hashAfterSignIn?: boolean;
  /** Also runs when the open view is asked to read anew. */
  enter?: (open: (view: string) => void) => void;
  /** Also runs when the session ends, whichever view is open: secrets go, and what runs stops. */
  leave?: () => void;
}

type Actions = Pick<View, 'enter' | 'leave'>;

/** A view that a script of its own draws into its host, where it leaves the controller that clears it. */
export function drawnBy(host: string, module: () => ConsoleModule | undefined, controller?: string): Actions {
  return {
    enter: () => {
      const element = document.getElementById(host);
      if (element) module()?.mount(element);
    },
    leave: () => {
      const element = document.getElementById(host) as Record<string, unknown> | null;
      if (controller) (element?.[controller] as { clear(): void } | undefined)?.clear();
    },
  };
}

/** A view whose script listens for its opening and closing. */
export function toldBy(load: string, unload?: string): Actions {
  return {
    enter: () => tell(load),
    leave: () => unload && tell(unload),
  };
}

function tell(event: string): void {
  document.dispatchEvent(new CustomEvent(event));
}
