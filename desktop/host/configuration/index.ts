export * from "./config.ts";
export { setConnection, type ConnectionChange } from "./connection.ts";
export * from "./server-address.ts";
