/*
 * Runs the download command from arguments to printed answer. Once login, workflow and platform
 * are settled and killed downloads are undone, it asks the server for one of two things. A draft
 * replaces the files of a single folder through writeDraft; any other target is a group, of which
 * materializeProjectGroupDownload adds the projects that are not here yet. A failed answer is
 * reported before either of them starts.
 */
import { mkdir, realpath } from "node:fs/promises";
import { i18n } from "@orvanta/shared/i18n";
import { replaceProjectFiles } from "@orvanta/shared/project-files";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import { decodeWorkflowSourceFileContent } from "@orvanta/shared/source-files";
import { createCliError } from "../../cli-error.ts";
import {
  requireLogin,
  requirePositional,
  type DesktopPlatform,
  type ParsedWorkspaceArgs,
} from "../arguments.ts";
import { resolveProjectFolder } from "../repository.ts";
import { resolveRemoteWorkflowId } from "../server-projects.ts";
import { fetchApi } from "../server/requests.ts";
import {
  createUnexpectedAnswerError,
  isSuccess,
  printApiResponse,
  reportFailure,
} from "../server/response.ts";
import { downloadJournal, undoKilledDownloads } from "./journal.ts";
import { assertDraftMayReplace } from "./local-projects.ts";
import { materializeProjectGroupDownload, type MaterializedProject } from "./materialize.ts";
import { isSourceFileList, type ProjectGroupDownload } from "./plan.ts";

/**
 * The platforms the command runs on, with the names the group request sends. Any other, such as
 * linux, is refused.
 */
const PLATFORMS = new Map<string, DesktopPlatform>([
  ["darwin", "macos"],
  ["win32", "windows"],
]);

/** Brings a server project into local folders: a draft alone, a release with what its board reads. */
export async function commandDownload(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const { options } = parsed;
  const workflowArg = requirePositional(parsed, 0, "workflow");
  const workflowId = await resolveRemoteWorkflowId(parsed);
  const platform = PLATFORMS.get(process.platform);
  if (!platform) {
    throw createCliError("workspaceDownloadPlatformUnsupported", { platform: process.platform });
  }
  // This comes before any look at the folders: a half-replaced project may lack its package.json
  // and would be taken for something else.
  await undoKilledDownloads();
  const folder = resolveProjectFolder(workflowArg, options.path);
  const { target = "latest" } = options;
  const query = `target=${encodeURIComponent(target)}`;

  if (target === "draft") {
    const address = `/api/workflows/${workflowId}/files?${query}&includeBinary=true`;
    const draft = await fetchApi<{ files: unknown }>(options, address);
    if (!isSuccess(draft)) return reportFailure(draft);
    await assertDraftMayReplace(folder, workflowId, workflowArg);
    await writeDraft(folder, draft.data.files);
    return printApiResponse(draft);
  }

  const address = `/api/workflows/${workflowId}/project-group-download?${query}&platform=${platform}`;
  const group = await fetchApi<ProjectGroupDownload>(options, address);
  if (!isSuccess(group)) return reportFailure(group);
  const projects = await materializeProjectGroupDownload(group.data, folder);
  printApiResponse({ ...group, data: describeOutcome(group.data, projects) });
}

/** The folder keeps its old files until all new ones are checked and written. */
async function writeDraft(folder: string, files: unknown): Promise<void> {
  // An empty list is refused too, since replacing with it would take the old files away and bring
  // none.
  if (!isSourceFileList(files) || files.length === 0) throw createUnexpectedAnswerError();
  const draft = normalizeWorkflowFilePaths(files);
  // The decoded content is dropped; only the error counts. A broken last file, such as "?" marked
  // as base64, is thus found before the first one is moved.
  for (const file of draft) decodeWorkflowSourceFileContent(file);
  await mkdir(folder, { recursive: true });
  // The folder has to exist by now, because realpath fails on a missing path.
  const ownFiles = await replaceProjectFiles(await realpath(folder), draft, downloadJournal);
  for (const file of ownFiles) {
    process.stderr.write(`${i18n.t("ownFileKept", { ns: "cli", file })}\n`);
  }
}

/** In place of the delivered files stands where each project is now. */
function describeOutcome(download: ProjectGroupDownload, projects: readonly MaterializedProject[]) {
  // A dependency the server skipped is no longer reported when its project was found locally.
  // Those whose delivery is not "included" stay listed, but do not make the group incomplete.
  const presentIds = new Set(projects.map(({ projectId }) => projectId));
  const skippedDependencies = download.skippedDependencies.filter(
    ({ dependency }) => dependency.delivery !== "included" || !presentIds.has(dependency.projectId),
  );
  const complete = !skippedDependencies.some(
    ({ dependency }) => dependency.delivery === "included",
  );
  // The later keys replace those of the download, so the file contents are not printed.
  return { ...download, skippedDependencies, complete, copyAllowed: complete, projects };
}
