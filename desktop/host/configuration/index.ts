export * from "./config.ts";
export { setConnection, setReleaseChannel, type ConnectionChange } from "./connection.ts";
export * from "./server-address.ts";
