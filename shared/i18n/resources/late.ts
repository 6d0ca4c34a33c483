import { messages as enCli } from "./en/cli.ts";
import { messages as enPermissions } from "./en/permissions.ts";
import { messages as enServerWeb } from "./en/serverWeb.ts";
import { messages as zhCli } from "./zh/cli.ts";
import { messages as zhPermissions } from "./zh/permissions.ts";
import { messages as zhServerWeb } from "./zh/serverWeb.ts";

/** The texts of the command line and of the server's own console, which in the page only messages name. */
export const lateResources = {
  "zh-CN": { cli: zhCli, permissions: zhPermissions, serverWeb: zhServerWeb },
  en: { cli: enCli, permissions: enPermissions, serverWeb: enServerWeb },
};
