import { setExpandedEntrypoints, useDesktopStore } from "../../../store/index.ts";
import { createEnteredScopeKey, type EntrypointOwner } from "./use-entrypoint-input.ts";

/** Which entrypoints are open: the default one, and then as the user leaves them. */
export function useExpandedEntrypoints(owner: EntrypointOwner, ids: string[], defaultId?: string) {
  const scope = createEnteredScopeKey(owner, "");
  const left = useDesktopStore(({ expandedEntrypoints }) =>
    expandedEntrypoints?.scope === scope ? expandedEntrypoints.ids : undefined,
  );
  const kept = ids.filter((id) => left?.includes(id));
  // What was open can be gone from the project's sources.
  const expandedIds =
    left?.length === 0 || kept.length > 0 ? kept : ids.filter((id) => id === defaultId);
  return {
    expandedIds,
    toggle(id: string): void {
      const others = expandedIds.filter((other) => other !== id);
      const isOpen = others.length < expandedIds.length;
      setExpandedEntrypoints(scope, isOpen ? others : [...expandedIds, id]);
    },
  };
}
