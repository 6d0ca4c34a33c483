/** The built-in projects that there are. What is said here holds over their own files. */
import { DEVELOPER_ASSISTANT_BUILTIN_ID } from "@orvanta/shared/developer-assistant";
import type { BuiltinProjectOptions } from "../local-projects/index.ts";
import type { BuiltinProjectId } from "./types.ts";

export interface BuiltinProjectCatalogEntry {
  id: BuiltinProjectId;
  /** The id in its `package.json`, the same in each version. */
  workflowId: string;
  name: string;
  projectType: "conversation";
  homeVisible: boolean;
  /** "native": there is an archive for each system and processor. */
  artifactKind: "universal" | "native";
  /** Otherwise its own sources tell. */
  requiresLogin?: true;
}

const DEVELOPER_ASSISTANT_WORKFLOW_ID = "a3aca697-b086-459b-84e4-d357ad2d9fb2";

/** In the order in which they are shown. */
export const BUILTIN_PROJECTS: readonly BuiltinProjectCatalogEntry[] = [
  {
    id: "conversation",
    workflowId: "1c2bfa20-5a67-4141-afec-071fd522fcc1",
    name: "Conversation",
    projectType: "conversation",
    homeVisible: true,
    artifactKind: "universal",
  },
  {
    id: "codex",
    workflowId: "9ea51b2e-8f59-45b4-89bd-b6d5e6579ed5",
    name: "Codex",
    projectType: "conversation",
    homeVisible: true,
    artifactKind: "native",
  },
  {
    id: "opencode",
    workflowId: "4afa531f-9de3-4d5d-b420-1cbb438dd374",
    name: "OpenCode",
    projectType: "conversation",
    homeVisible: true,
    artifactKind: "native",
  },
  {
    id: DEVELOPER_ASSISTANT_BUILTIN_ID,
    workflowId: DEVELOPER_ASSISTANT_WORKFLOW_ID,
    name: "Project Assistant",
    projectType: "conversation",
    homeVisible: false,
    artifactKind: "universal",
    requiresLogin: true,
  },
];

export const BUILTIN_IDS = BUILTIN_PROJECTS.map(({ id }) => id);

export function findBuiltinProject(id: unknown): BuiltinProjectCatalogEntry | undefined {
  return BUILTIN_PROJECTS.find((entry) => entry.id === id);
}

export function getBuiltinProject(id: string): BuiltinProjectCatalogEntry {
  const entry = findBuiltinProject(id);
  if (!entry) throw new Error(`Unknown built-in project "${id}".`);
  return entry;
}

/**
 * What the registry keeps of an entry. The data has a name of its own: a conversation goes on after an
 * update, whose files lie in another folder.
 */
export function registrationOptions(entry: BuiltinProjectCatalogEntry): BuiltinProjectOptions {
  const { id, workflowId, name, projectType, homeVisible, requiresLogin } = entry;
  return {
    builtinId: id,
    workflowId,
    name,
    projectType,
    homeVisible,
    dataNamespace: `builtin-${id}`,
    requiresLogin,
  };
}
