/** A page that the service hands to a printer of the outlet: one bit a dot, in base64. */
export interface PrintedPicture {
  width: number;
  height: number;
  raster_base64: string;
  /** The plan that names the printer. */
  route_id?: string | null;
}
