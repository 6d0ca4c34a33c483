/*
 * Joins three Chinese tables under the namespace names that lookups use.
 */
import { messages as common } from "./common.ts";
import { messages as desktop } from "./desktop.ts";
import { messages as server } from "./server.ts";

export const zhResources = { common, desktop, server };
