/*
 * Turns what the store knows of the open project's server side into one flat list of versions to
 * pull, and filters that list by a search text. The hook reads the connection, the project and its
 * versions from the store and gives an empty list if the connection or the server side is missing.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { matchesSearch } from "@orvanta/shared/text-search";
import { formatDateTimeText } from "../../kit/dates/index.ts";
import type { WorkflowVersionEntry } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";

/** Something that the server has of a project. */
export interface PullTarget {
  /** "latest", "draft" or a version. */
  value: string;
  /** What is fetched: by then, a colleague may have published a later one. */
  version: string;
  label: string;
  detail: string;
}

/** What the server has of the open project; nothing while it can't be reached. */
export function usePullTargets(): PullTarget[] {
  const isConnected = useDesktopStore(
    ({ connection: { status, serverUrl, apiKey } }) =>
      status === "connected" && serverUrl.trim() !== "" && apiKey.trim() !== "",
  );
  const server = useDesktopStore(
    ({ workflows, selectedWorkflow }) =>
      workflows.find(({ id }) => id === selectedWorkflow)?.server,
  );
  const latestVersion = useDesktopStore((state) => state.latestVersion);
  const versions = useDesktopStore((state) => state.versions);
  // This return has to stay below the store hooks, since React needs the same hooks in the same
  // order on each render.
  if (!isConnected || !server) return [];
  return listPullTargets({ latestVersion, hasDraft: server.hasDraft, versions });
}

interface ServerVersions {
  latestVersion: string | null;
  hasDraft: boolean;
  versions: WorkflowVersionEntry[];
}

/**
 * The order matters: the dialog takes the first target when nothing is chosen. With latest 1.2.0,
 * a draft and the versions 1.2.0 and 1.1.0, the values are "latest", "draft", "1.2.0", "1.1.0".
 * The latest number thus appears twice, but under different values, which the dialog uses as keys.
 */
function listPullTargets({ latestVersion, hasDraft, versions }: ServerVersions): PullTarget[] {
  const targets: PullTarget[] = [];
  if (latestVersion) {
    const label = `latest (${latestVersion})`;
    const detail = translateDesktop("serverLatestVersion");
    targets.push({ value: "latest", version: latestVersion, label, detail });
  }
  if (hasDraft) {
    const detail = translateDesktop("serverDraft");
    targets.push({ value: "draft", version: "draft", label: "draft", detail });
  }
  for (const { version, createdAt } of versions) {
    const detail = createdAt ? formatDateTimeText(createdAt) : translateDesktop("serverVersion");
    targets.push({ value: version, version, label: version, detail });
  }
  return targets;
}

/**
 * The three texts are joined into one before the search, so a date in the detail can be found as
 * well as a version.
 */
export function filterPullTargets(targets: PullTarget[], searchText: string): PullTarget[] {
  return targets.filter(({ value, label, detail }) =>
    matchesSearch([`${value} ${label} ${detail}`], searchText),
  );
}
