import { messages as en } from "./en/serverWeb.ts";
import { messages as zh } from "./zh/serverWeb.ts";

/** The texts of the server's own console, which in the page only messages of the server name. */
export const lateResources = { "zh-CN": { serverWeb: zh }, en: { serverWeb: en } };
