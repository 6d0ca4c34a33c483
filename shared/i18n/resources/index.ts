import { enResources } from "./en/index.ts";
import { zhResources } from "./zh/index.ts";

/** Every text in every language: what the page loads. A process reads single tables on demand. */
export const resources = { "zh-CN": zhResources, en: enResources };
