import type { NodeExecutionHooks } from "../control-flow/types.ts";

type HookName = keyof NodeExecutionHooks;
type HookEvent<Name extends HookName> = Parameters<NonNullable<NodeExecutionHooks[Name]>>[0];

/** Joins several observers into one hook set, which calls them in the order given. */
export function combineNodeExecutionHooks(
  ...hookSets: (NodeExecutionHooks | undefined)[]
): NodeExecutionHooks | undefined {
  const present = hookSets.filter((hooks) => hooks !== undefined);
  if (present.length === 0) return undefined;
  return {
    onNodeStart: (event) => callHooks(present, "onNodeStart", event),
    onNodeChunk: (event) => callHooks(present, "onNodeChunk", event),
    onNodeSuccess: (event) => callHooks(present, "onNodeSuccess", event),
    onNodeError: (event) => callHooks(present, "onNodeError", event),
    onNodeFinish: (event) => callHooks(present, "onNodeFinish", event),
  };
}

/** Tells every observer in turn. One that fails is logged: it can neither stop the run nor the others. */
export async function callHooks<Name extends HookName>(
  hookSets: NodeExecutionHooks[],
  hookName: Name,
  event: HookEvent<Name>,
): Promise<void> {
  for (const hooks of hookSets) {
    try {
      await (hooks[hookName] as ((event: HookEvent<Name>) => unknown) | undefined)?.(event);
    } catch (error) {
      console.error(`[workflow] Node execution hook "${hookName}" threw an error:`, error);
    }
  }
}
