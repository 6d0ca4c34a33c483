import { translateDesktop } from "@orvanta/shared/i18n";
import { matchesSearch } from "@orvanta/shared/text-search";
import { formatDateTimeText } from "../../kit/dates/index.ts";
import type { WorkflowVersionEntry } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";

/** Something that the server has of a project. */
export interface PullTarget {
  /** "latest", "draft" or a version. */
  value: string;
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
  if (!isConnected || !server) return [];
  return listPullTargets({ latestVersion, hasDraft: server.hasDraft, versions });
}

interface ServerVersions {
  latestVersion: string | null;
  hasDraft: boolean;
  versions: WorkflowVersionEntry[];
}

function listPullTargets({ latestVersion, hasDraft, versions }: ServerVersions): PullTarget[] {
  const targets: PullTarget[] = [];
  if (latestVersion) {
    const label = `latest (${latestVersion})`;
    targets.push({ value: "latest", label, detail: translateDesktop("serverLatestVersion") });
  }
  if (hasDraft)
    targets.push({ value: "draft", label: "draft", detail: translateDesktop("serverDraft") });
  for (const { version, createdAt } of versions) {
    const detail = createdAt ? formatDateTimeText(createdAt) : translateDesktop("serverVersion");
    targets.push({ value: version, label: version, detail });
  }
  return targets;
}

export function filterPullTargets(targets: PullTarget[], searchText: string): PullTarget[] {
  return targets.filter(({ value, label, detail }) =>
    matchesSearch([`${value} ${label} ${detail}`], searchText),
  );
}
