/** Where people write when they need a person. */
export const SUPPORT_ADDRESS = 'halo@kuvo.example';
