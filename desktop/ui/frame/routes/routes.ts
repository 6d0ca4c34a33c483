/** The places of the window, and how the address writes them. */
import type { ProjectSource } from "../../model/projects/index.ts";

export type DesktopRoute =
  { view: "home" } | { view: "settings" } | { view: "folder"; folderId: string } | WorkspaceRoute;

export interface WorkspaceRoute {
  view: "workspace";
  source: ProjectSource;
  projectId: string;
  /** The run that is shown. */
  runId?: string;
  /** The conversation of that run; an address can't name one without a run. */
  conversationId?: string;
}

const FOLDER = /^\/workspace\/folder\/([^/]+)$/;
const PROJECT =
  /^\/workspace\/(?<source>local|server)\/(?<project>[^/]+)(?:(?:\/conversations\/(?<conversation>[^/]+))?\/runs\/(?<run>[^/]+))?$/;
/** As addresses were before a project could be on a server. */
const PLAIN_PROJECT = /^\/workspace\/([^/]+)$/;

/** Whatever it doesn't know is home. */
export function parseDesktopRoute(hash = location.hash): DesktopRoute {
  const path = normalizeHash(hash);
  if (path === "/settings" || path === "/setting") return { view: "settings" };
  const folderId = FOLDER.exec(path)?.[1];
  if (folderId) return { view: "folder", folderId: safeDecodeURIComponent(folderId) };
  const { source, project, conversation, run } = PROJECT.exec(path)?.groups ?? {};
  if (project) {
    return {
      view: "workspace",
      source: source as ProjectSource,
      projectId: safeDecodeURIComponent(project),
      ...(run && { runId: safeDecodeURIComponent(run) }),
      ...(conversation && { conversationId: safeDecodeURIComponent(conversation) }),
    };
  }
  const projectId = PLAIN_PROJECT.exec(path)?.[1];
  if (!projectId) return { view: "home" };
  return { view: "workspace", source: "local", projectId: safeDecodeURIComponent(projectId) };
}

/** The one address of a route. */
export function buildRouteHash(route: DesktopRoute): string {
  if (route.view === "home") return "#/home";
  if (route.view === "settings") return "#/settings";
  if (route.view === "folder") {
    return `#/workspace/folder/${encodeURIComponent(route.folderId)}`;
  }
  return buildWorkspaceHash(route.projectId, route);
}

export function buildWorkspaceHash(
  projectId: string,
  { source, runId, conversationId }: Pick<WorkspaceRoute, "source" | "runId" | "conversationId">,
): string {
  const project = `#/workspace/${source}/${encodeURIComponent(projectId)}`;
  if (!runId) return project;
  const conversation = conversationId && `/conversations/${encodeURIComponent(conversationId)}`;
  return `${project}${conversation ?? ""}/runs/${encodeURIComponent(runId)}`;
}

function normalizeHash(hash: string): string {
  const path = hash.replace(/^#/, "").trim();
  return path === "" || path.startsWith("/") ? path : `/${path}`;
}

/** A text whose escapes are broken stays as it is. */
function safeDecodeURIComponent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
