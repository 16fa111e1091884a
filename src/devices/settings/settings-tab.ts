import type { SettingsData } from '../../register/catalog';
import type { Markup } from '../../shared/page/html';
import type { CashierProfile } from '../../shared/records';

/** What a tab is drawn from. */
export interface SettingsView {
  readonly profile: CashierProfile;
  readonly data: SettingsData;
  /** This person may change the outlet's settings now. */
  readonly editable: boolean;
  readonly offline: boolean;
  /** Reads go past what is cached. */
  readonly force: boolean;
  readonly signal: AbortSignal | null;
  /** Ask after every wait: false once somebody has gone elsewhere, or the screen was drawn anew. */
  isCurrent(): boolean;
  /** Draws the screen anew; says itself what goes wrong. */
  redraw(force?: boolean): Promise<void>;
}

/**
 * A tab of the register's settings. `Loaded` is what `read` brings. While somebody may only look, all fields of
 * `content` are out of use, and its buttons marked `data-needs-approval`; `data-always-open` keeps a field usable. What
 * `bind` draws later is left alone.
 */
export interface SettingsTab<Loaded = unknown> {
  readonly key: string;
  readonly label: string;
  /** Its settings stay on this device; they aren't the outlet's. */
  readonly ofDevice?: boolean;
  /** Under the heading, in place of the outlet's name. */
  readonly note?: string;
  /** Everybody sees it unless this says no. */
  offered?(): boolean;
  /** Whether `view.data` needs the menu too, which print plans name. */
  needsCatalog?(): boolean;
  read?(view: SettingsView): Promise<Loaded>;
  content(view: SettingsView, loaded: Loaded): Markup;
  /** Makes it work, once it is on the screen. `panel` is new with every drawing. */
  bind?(panel: HTMLElement, view: SettingsView, loaded: Loaded): void;
  /** Takes in what may have changed elsewhere without a new drawing, which would take away what somebody is typing. */
  follow?(view: SettingsView): void;
}
