/** The project's own code, which fills and shapes a form while the user edits it. */
export type { ResolveParams, ResolveTrigger } from "./param-resolution.ts";
export { ResolverFailure, ResolverProgress } from "./resolver-status.tsx";
export { useParamResolver } from "./use-param-resolver.ts";
