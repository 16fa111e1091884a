import type { Markup } from '../../shared/page/html';
import type { PosData } from '../../shared/records';
import type { Drawing } from './drawing';
import type { OpeningReads } from './opening/opening-reads';

/** A view that the dispatcher draws: markup from the register's data, put into the frame. */
export interface FramedScreen {
  title: () => string;
  /** Adds what only this view shows; nothing when nobody waits for it any more. */
  complete?(data: PosData, drawing: Drawing, reads?: OpeningReads): Promise<PosData | undefined>;
  content(data: PosData, drawing: Drawing): Markup | Promise<Markup>;
  /** Makes the view on the screen like one that was drawn again: what stays as it is loses no press. Else it is replaced. */
  patch?(shown: Element, next: Element): void;
  /** Binds its controls, once they are on the screen. */
  bind?(data: PosData, drawing: Drawing): void;
}

/** A view that reads its own data and paints itself. */
export interface OwnScreen {
  draw(drawing: Drawing, reads?: OpeningReads): Promise<unknown>;
  patch?: FramedScreen['patch'];
}

/** The views by their name in the address. */
export type Screens = Readonly<Record<string, FramedScreen | OwnScreen>>;

let screens: Screens = {};
let otherwise: FramedScreen;

/** Whoever starts the page hands the views over: they draw with files that ask for them here, and couldn't import them. */
export function connectScreens(all: Screens, anyOther: FramedScreen): void {
  screens = all;
  otherwise = anyOther;
}

export function screenOf(view: string): FramedScreen | OwnScreen {
  return (Object.hasOwn(screens, view) && screens[view]) || otherwise;
}
