/** Where the service serves a drawn picture. */
export const pictureUrl = (name: string): string => `/demo-pictures/${name}.svg`;
