/*
 * Keeps the settings panel's list of built-in projects in step with the host. On mount it reads
 * the list, asks for newer versions and subscribes to changes, and all three write to the same
 * state. An action is noted as pending, sent to the host, and its answer is merged into that list.
 * Rejected host calls end up as an error text, which a refresh or a new action clears first.
 */
import { translateOrvantaError, type MessageKey } from "@orvanta/shared/i18n";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import type { BuiltinProjectId, BuiltinProjectState } from "../../../host/bridge/index.ts";
import { renameProjects } from "./texts.ts";

type DownloadAction = "pause" | "resume" | "cancel";
export type BuiltinProjectAction = "install" | "remove" | DownloadAction;

const DOWNLOAD_ACTIONS = {
  pause: {
    label: "builtinPauseDownload",
    call: (id: BuiltinProjectId) => window.orvantaDesktop.pauseBuiltinProjectDownload(id),
  },
  resume: {
    label: "builtinResumeDownload",
    call: (id: BuiltinProjectId) => window.orvantaDesktop.resumeBuiltinProjectDownload(id),
  },
  cancel: {
    label: "builtinCancelDownload",
    call: (id: BuiltinProjectId) => window.orvantaDesktop.cancelBuiltinProjectDownload(id),
  },
} as const;

interface BuiltinProjects {
  /** In the order of the catalog. */
  projects: BuiltinProjectState[];
  /** What this panel has asked for and still waits for, by project. */
  actions: Partial<Record<BuiltinProjectId, BuiltinProjectAction>>;
  /** Until the host has answered for the first time. */
  isLoading: boolean;
  isRefreshing: boolean;
  error: string;
  refresh(): void;
  act(id: BuiltinProjectId, action: BuiltinProjectAction): Promise<void>;
}

/** Follows the built-in projects in the host, and asks it to look for newer versions at once. */
export function useBuiltinProjects(): BuiltinProjects {
  const { t } = useTranslation("desktop");
  const [projects, setProjects] = useState<BuiltinProjectState[]>([]);
  const [actions, setActions] = useState<BuiltinProjects["actions"]>({});
  const [isLoading, setIsLoading] = useState(true);
  // True from the start, because the effect below begins a check on mount without going through
  // refresh.
  const [isRefreshing, setIsRefreshing] = useState(true);
  const [error, setError] = useState("");

  // Builds a rejection handler for then. As the handler returns normally, the steps chained after
  // it still run, so the loading flags are cleared after a failure too. Project names are looked
  // up in the list of the render that built it.
  function failWith(key: MessageKey<"desktop">, values = {}) {
    return (failure: unknown) => {
      const fallback = t(key, { ...values, detail: String(failure) });
      setError(translateOrvantaError(renameProjects(failure, projects), fallback));
    };
  }

  function load(): Promise<void> {
    return window.orvantaDesktop
      .listBuiltinProjects()
      .then(setProjects, failWith("builtinListFailedDetails"))
      .then(() => setIsLoading(false));
  }

  function check(): Promise<void> {
    return window.orvantaDesktop
      .refreshBuiltinProjects()
      .then(setProjects, failWith("builtinUpdateCheckFailedDetails"))
      .then(() => {
        // The check may answer before the plain list does, so it ends the loading state as well.
        setIsRefreshing(false);
        setIsLoading(false);
      });
  }

  function refresh(): void {
    setError("");
    setIsRefreshing(true);
    void check();
  }

  // Swaps one project in place, which keeps the catalog's order; an id that isn't in the list
  // changes nothing.
  function replace(project: BuiltinProjectState): void {
    setProjects((all) => all.map((one) => (one.id === project.id ? project : one)));
  }

  /** The download may be over by the time that the host's answer is here. */
  function replaceDownload(project: BuiltinProjectState): void {
    // If a pause is answered after the project has already moved on to "installing", the late
    // answer is dropped and doesn't set the row back.
    setProjects((all) =>
      all.map((one) => (one.id === project.id && isDownloading(one) ? project : one)),
    );
  }

  async function carryOut(id: BuiltinProjectId, action: BuiltinProjectAction): Promise<void> {
    const { installBuiltinProject, removeBuiltinProject } = window.orvantaDesktop;
    if (action === "install") {
      return installBuiltinProject(id).then(replace, failWith("builtinInstallFailedDetails"));
    }
    if (action === "remove") {
      // After a removal the whole list is read again instead of replacing a single project.
      return removeBuiltinProject(id).then(load, failWith("builtinRemoveFailedDetails"));
    }
    const { label, call } = DOWNLOAD_ACTIONS[action];
    // The answer to a cancel is taken whatever the row shows by then; pause and resume only count
    // while the download is still there.
    return call(id).then(
      action === "cancel" ? replace : replaceDownload,
      failWith("builtinDownloadControlFailedDetails", { action: t(label) }),
    );
  }

  async function act(id: BuiltinProjectId, action: BuiltinProjectAction): Promise<void> {
    setError("");
    // Holds one action per project, the latest. When a pause is asked for during an install,
    // "pause" overwrites "install"; the install's end then finds another action and leaves it
    // alone.
    setActions((all) => ({ ...all, [id]: action }));
    await carryOut(id, action);
    // A pause takes the place of the installation that it belongs to.
    setActions((all) => (all[id] === action ? { ...all, [id]: undefined } : all));
  }

  // As an effect event it can use this render's functions without being a dependency, so the
  // effect runs on mount only. What the subscription returns is passed on as the effect's cleanup.
  const start = useEffectEvent(() => {
    void load();
    void check();
    return window.orvantaDesktop.onBuiltinProjectStateChanged(replace);
  });
  useEffect(() => start(), []);

  return { projects, actions, isLoading, isRefreshing, error, refresh, act };
}

/**
 * A paused download still counts: it has progress to show and can be resumed or cancelled.
 */
export function isDownloading({ status }: BuiltinProjectState): boolean {
  return status === "downloading" || status === "paused";
}
