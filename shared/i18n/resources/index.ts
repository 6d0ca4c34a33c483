import { messages as enCommon } from "./en/common.ts";
import { messages as enDesktop } from "./en/desktop.ts";
import { messages as enServer } from "./en/server.ts";
import { messages as zhCommon } from "./zh/common.ts";
import { messages as zhDesktop } from "./zh/desktop.ts";
import { messages as zhServer } from "./zh/server.ts";

/** What the page starts with, in every language. A process reads single tables on demand. */
export const resources = {
  "zh-CN": { common: zhCommon, desktop: zhDesktop, server: zhServer },
  en: { common: enCommon, desktop: enDesktop, server: enServer },
};

export const loadLateResources = () => import("./late.ts");
