/** The state of the page, and everything that a user does to it, by subject. */
export * from "./assistant/index.ts";
export * from "./attachments/index.ts";
export * from "./connection/index.ts";
export * from "./conversations/index.ts";
export * from "./files/index.ts";
export * from "./history/index.ts";
export * from "./layout/index.ts";
export * from "./projects/index.ts";
export * from "./publishing/index.ts";
export * from "./record/index.ts";
export * from "./runs/index.ts";
export * from "./session/index.ts";
export * from "./structure/index.ts";
export * from "./updates/index.ts";
export * from "./versions/index.ts";
export { startDesktopStore } from "./start.ts";
export { readOpenConversations } from "./turns/index.ts";
