export const SESSION_COOKIE = 'kuvo_session';
