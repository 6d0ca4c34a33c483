import { translateDesktop } from "@orvanta/shared/i18n";
import {
  normalizeProjectCardIconUrl,
  validateProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { normalizeWorkflowProjectInfo } from "@orvanta/shared/project-info";
import { isSignedInTo } from "../../model/connection/index.ts";
import {
  createLocalProjectSummary,
  createProjectAppCardDraft,
  getProjectInfo,
  hasSameContent,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { createApiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";
import {
  beginProjectAction,
  beginServerWait,
  readServerBinding,
  savePackageFile,
  updateProjectInfo,
  useDesktopStore,
} from "../../store/index.ts";
import { describeImageUpload } from "./image-upload.ts";
import { createProjectInfo } from "./info-draft.ts";
import { readEnteredInfo } from "./use-info-draft.ts";

/** What a running save does: the image comes first, then the card on the server, then all the rest. */
export type SaveStage = "upload" | "sync" | "save";

/** Fails with what the user is told. The steps behind the one that has failed are not taken. */
export async function saveProjectInfo(
  shown: ProjectSummary,
  onStage: (stage: SaveStage) => void,
): Promise<void> {
  // The package itself may say more of the project than is shown: the user has typed into it, or a script has
  // changed it.
  await savePackageFile(shown.id);
  const current = await window.orvantaDesktop.readLocalProjectFiles(shown.id);
  const project = createLocalProjectSummary(current.project);
  const draft = readEnteredInfo(project);
  const name = draft.name.trim();
  if (!name) throw new Error(translateDesktop("defaultProjectNameRequired"));
  const projectInfo = normalizeWorkflowProjectInfo(
    createProjectInfo(getProjectInfo(project), draft),
  );
  const { pendingImage, removesImage } = draft;
  let appCard = validateProjectCardMetadata({
    ...draft.appCard,
    ...(removesImage && { iconUrl: undefined }),
  });

  const binding = readServerBinding(current.project);
  const { connection } = useDesktopStore.getState();
  const isSignedIn = binding !== undefined && isSignedInTo(connection, binding.serverUrl);
  const looksDifferent = !hasSameContent(appCard, createProjectAppCardDraft(project));
  if (pendingImage || (removesImage && binding) || (looksDifferent && isSignedIn)) {
    // What the server shows of the project belongs to whoever is signed in there.
    if (!isSignedIn) {
      throw new Error(describeImageUpload(binding, connection));
    }
    const signal = beginServerWait();
    const end = beginProjectAction({ key: `local:${project.id}`, action: "edit-info" });
    try {
      // The same account until the end, whoever signs in meanwhile.
      const server = createApiClient(binding.serverUrl, connection.apiKey);
      if (pendingImage) {
        onStage("upload");
        const { url } = readData(
          await server.uploadProjectCardImage(binding.projectId, pendingImage, { signal }),
        );
        appCard = validateProjectCardMetadata({ ...appCard, iconUrl: url });
      } else if (!removesImage) {
        // A colleague may have given it an image that this machine doesn't know of.
        const { data } = await server.listWorkflows({ signal });
        const listed = data?.find(({ id }) => id === binding.projectId);
        const iconUrl = normalizeProjectCardIconUrl(listed?.projectCard?.iconUrl);
        if (iconUrl) appCard = { ...appCard, iconUrl };
      }
      onStage("sync");
      appCard = readData(
        await server.updateWorkflowProjectCard(binding.projectId, appCard, { signal }),
      );
    } finally {
      end();
    }
  }

  onStage("save");
  const change = {
    sourceKind: "local",
    projectId: project.id,
    name,
    projectInfo,
    appCard,
  } as const;
  readData(await updateProjectInfo(change));
}

function readData<Data>(answer: ApiResponse<Data>): Data {
  if (!isApiSuccess(answer) || !answer.data) throw new Error(answer.errMessage);
  return answer.data;
}
