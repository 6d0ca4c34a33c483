/** Where the updates of the application and its built-in projects lie; a build that has such a place names it, without a scheme. */
export const DESKTOP_UPDATE_FEED_HOST = "";
