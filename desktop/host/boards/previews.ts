/** The pages of boards, each under an address of its own for as long as the board is open. */
import { randomBytes, randomUUID } from "node:crypto";
import { readFile, realpath, stat } from "node:fs/promises";
import path from "node:path";
import {
  createKanbanContentSecurityPolicy,
  encodeKanbanAssetUrlPath,
  injectKanbanBridge,
  isSafeKanbanPublicAssetPath,
  kanbanBridgeFailure,
  readKanbanAssetMimeType,
  resolveKanbanWorkflowKvDataSource,
  type KanbanArtifactConfig,
  type KanbanBridgeCall,
  type KanbanDataSource,
  type KanbanInjectedConfiguration,
} from "@orvanta/shared/kanban-project";
import {
  assertPathHasNoSymbolicLinks,
  isInsideFolder,
} from "@orvanta/shared/project-package/folder";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import type { ShellRequest, ShellResponse } from "../../shell/index.ts";
import type { KanbanPreview } from "./operations.ts";

/**
 * HostBoards registers its handler under this scheme and createSession builds addresses with it,
 * so both have to take it from here.
 */
export const KANBAN_PREVIEW_PROTOCOL = "orvanta-kanban";
/**
 * This is 20,971,520 bytes. A file of exactly that size is served and one byte more is refused.
 * The error text in #readAsset repeats the figure and has to change with it.
 */
const MAX_KANBAN_ASSET_SIZE_BYTES = 20 * 1024 * 1024;

interface KanbanPreviewSession {
  projectId: string;
  /** The board's folder, without links on the way. */
  artifactRoot: string;
  /**
   * Relative to artifactRoot. It is compared as text with the requested path, and only an exact
   * match gets the bridge injected.
   */
  entry: string;
  /**
   * Used on both ways: the page's policy and injected bridge are made with it, and each bridge
   * call has to present it.
   */
  nonce: string;
  /** What the page begins with, however often it is loaded. */
  configuration: KanbanInjectedConfiguration;
  /** All that the board declares, also those that are not on this machine. */
  dataSources: readonly KanbanDataSource[];
}

/**
 * The map is the only state. Once a session is taken out of it, its address answers 404 and its
 * bridge calls fail, even if the page is still showing.
 */
export class KanbanPreviewManager {
  readonly #sessions = new Map<string, KanbanPreviewSession>();

  async createSession(
    projectId: string,
    projectRoot: string,
    { artifactDir, entry, dataSources }: KanbanArtifactConfig,
    configuration: KanbanInjectedConfiguration,
  ): Promise<KanbanPreview> {
    // Resolved first, so that the containment check below compares real paths. A project folder
    // that is itself reached through a link is therefore accepted; links below it are not.
    const root = await realpath(projectRoot);
    // With "." the board's folder is the project folder, which has just been resolved, so there is
    // no step below it to check. The same case is why the root is allowed two lines further on.
    if (artifactDir !== ".") await assertKanbanAssetHasNoSymbolicLinks(root, artifactDir);
    const artifactRoot = await realpath(path.join(root, artifactDir));
    assertPathInsideRoot(root, artifactRoot, true);
    await assertKanbanAssetHasNoSymbolicLinks(artifactRoot, entry);

    const sessionId = randomUUID();
    // 18 bytes are 144 bits, which give 24 base64url characters without padding.
    const nonce = randomBytes(18).toString("base64url");
    const session = { projectId, artifactRoot, entry, nonce, configuration, dataSources };
    // Stored only after every check has passed, so a failed call leaves no session to release.
    this.#sessions.set(sessionId, session);
    const url = `${KANBAN_PREVIEW_PROTOCOL}://preview/${sessionId}/${encodeKanbanAssetUrlPath(entry)}`;
    return { sessionId, nonce, url };
  }

  releaseSession(sessionId: string): void {
    this.#sessions.delete(sessionId);
  }

  listSessions(): string[] {
    return [...this.#sessions.keys()];
  }

  clear(): void {
    this.#sessions.clear();
  }

  /** The project whose data a call may touch: the board's own, or that of a source that it declares. */
  resolveBridgeProject(sessionId: string, nonce: string, call: KanbanBridgeCall): string {
    const session = this.#sessions.get(sessionId);
    // For an unknown session the left side is undefined, which no string equals, so a released
    // session and a wrong nonce give the same failure.
    if (session?.nonce !== nonce) throw kanbanBridgeFailure("KANBAN_BRIDGE_SESSION_INVALID");
    // Only this operation names a source. Every other one works on the board's own project,
    // whatever its input says.
    if (call.operation !== "dataSource.kv.getValue") return session.projectId;
    const { sourceId, key } = call.input;
    return resolveKanbanWorkflowKvDataSource(session.dataSources, sourceId, key).projectId;
  }

  /** Whatever is wrong with a request, its answer is the same. */
  async handle({ url }: Pick<ShellRequest, "url">): Promise<ShellResponse> {
    try {
      // The await keeps a rejection inside this try. Without it the caller would get the error
      // instead of the 404.
      return await this.#readAsset(new URL(url));
    } catch {
      return {
        status: 404,
        headers: {
          "Content-Type": "text/plain; charset=utf-8",
          "Cache-Control": "no-store",
          "X-Content-Type-Options": "nosniff",
        },
        body: "Not found.",
      };
    }
  }

  async #readAsset({ host, pathname }: URL): Promise<ShellResponse> {
    // "/abc/img/a.png" gives the session "abc" and the segments "img" and "a.png". Empty parts are
    // dropped, so doubled slashes make no difference.
    const [sessionId = "", ...segments] = pathname.split("/").filter(Boolean);
    const session = this.#sessions.get(sessionId);
    if (host !== "preview" || !session) throw new Error("There is no such board.");
    const { artifactRoot, entry, nonce, configuration } = session;

    // Decoded before the checks, so they see what the disk will see: "a%2Fb.png" is judged as
    // "a/b.png". A malformed escape throws and ends as a 404.
    const assetPath = segments.map(decodeURIComponent).join("/");
    assertPublic(assetPath, entry);
    // Has to come before realpath, which resolves links and would leave none to find.
    await assertKanbanAssetHasNoSymbolicLinks(artifactRoot, assetPath);
    const file = await realpath(path.join(artifactRoot, assetPath));
    assertPathInsideRoot(artifactRoot, file, false);
    // Windows opens a file under other names, too, such as "ENV~1" or "package.json::$DATA".
    const name = normalizeSlash(path.relative(artifactRoot, file));
    // The real name is judged as well as the requested one. Everything from a colon to the next
    // slash is cut, so "package.json::$DATA" is judged as "package.json".
    assertPublic(name.replace(/:[^/]*/g, ""), entry);
    const status = await stat(file);
    // Checked before reading, so that an oversized file is never loaded into memory. Folders are
    // refused here too.
    if (!status.isFile() || status.size > MAX_KANBAN_ASSET_SIZE_BYTES) {
      throw new Error("Only files up to 20 MiB are served.");
    }

    const body = await readFile(file);
    // Only the entry is decoded as text and changed, anew at each load; other files go out as the
    // bytes that were read.
    return {
      status: 200,
      headers: createSecurityHeaders(nonce, readKanbanAssetMimeType(assetPath)),
      body:
        assetPath === entry
          ? injectKanbanBridge(body.toString("utf8"), configuration, nonce)
          : body,
    };
  }
}

/** The page has no origin, so even its own files must let it in. */
function createSecurityHeaders(nonce: string, contentType: string): Record<string, string> {
  return {
    "Content-Type": contentType,
    "Content-Security-Policy": createKanbanContentSecurityPolicy(nonce),
    "Cache-Control": "no-store",
    "Referrer-Policy": "no-referrer",
    "X-Content-Type-Options": "nosniff",
    "Access-Control-Allow-Origin": "*",
  };
}

function assertPublic(assetPath: string, entry: string): void {
  if (!isSafeKanbanPublicAssetPath(assetPath, entry)) throw new Error("The file is not public.");
}

function assertPathInsideRoot(root: string, target: string, allowRoot: boolean): void {
  if (!isInsideFolder(root, target) || (target === root && !allowRoot)) {
    throw new Error("Kanban asset must stay inside the configured artifact directory.");
  }
}

function assertKanbanAssetHasNoSymbolicLinks(root: string, assetPath: string): Promise<void> {
  const message = "Kanban asset must not use symbolic links.";
  return assertPathHasNoSymbolicLinks(root, assetPath, message);
}
