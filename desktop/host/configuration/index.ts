export * from "./config.ts";
export { setConnection, type ConnectionChange } from "./connection.ts";
export { createConnectionHandlers } from "./handlers.ts";
export * from "./server-address.ts";
