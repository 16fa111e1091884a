export interface FoundText {
  text: string;
  /** The source line, or the address of the screen. */
  place: string;
  /** It brings its translations along, so no list needs it. */
  translated?: boolean;
}
