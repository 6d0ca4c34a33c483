import { enResources } from "./en/index.ts";
import { zhResources } from "./zh/index.ts";

/** What the page starts with, in every language. A process reads single tables on demand. */
export const resources = { "zh-CN": zhResources, en: enResources };
