import { existsSync } from "node:fs";
import path from "node:path";
import { API } from "typescript/sync";

/** Whether a project's `tsconfig.json` makes an import mean one of its files; only compilers follow that. */
export function isPathAlias(packageName: string, workflowDir: string): boolean {
  const file = path.join(workflowDir, "tsconfig.json");
  if (!existsSync(file)) return false;
  using compiler = new API();
  const { paths = {} } = compiler.parseConfigFile(file).options;
  return Object.keys(paths).some((pattern) => {
    const [start = ""] = pattern.split("*");
    return start !== "" && `${packageName}/`.startsWith(start.replace(/\/?$/, "/"));
  });
}
