/** Where the host waits for the browser when a mailbox is connected there. The provider has to know the address. */
export const OAUTH_LOOPBACK_HOST = '127.0.0.1';
export const OAUTH_LOOPBACK_PORT = 42_813;
export const OAUTH_LOOPBACK_PATH = '/oauth/callback';
export const OAUTH_LOOPBACK_REDIRECT_URI = `http://${OAUTH_LOOPBACK_HOST}:${OAUTH_LOOPBACK_PORT}${OAUTH_LOOPBACK_PATH}`;
