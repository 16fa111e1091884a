export interface FoundText {
  text: string;
  /** The source line, or the address of the screen. */
  place: string;
}
