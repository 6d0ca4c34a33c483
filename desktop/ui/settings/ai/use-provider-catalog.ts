import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { createApiClient, type ProviderCatalog } from "../../server/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { moveProviderGroup } from "./catalog.ts";

export type ProviderCatalogState = ReturnType<typeof useProviderCatalog>;

/** How the last attempt to save the order has ended, until something else happens to it. */
type SaveOutcome = { isSaved: true } | { isSaved: false; error: string };

/** The account's AI configurations, and their order as the user arranges it until it is saved. */
export function useProviderCatalog() {
  const { t } = useTranslation("desktop");
  const [catalog, setCatalog] = useState<ProviderCatalog>();
  const [order, setOrder] = useState<string[]>([]);
  const [isLoading, setIsLoading] = useState(true);
  const [loadError, setLoadError] = useState("");
  const [isSaving, setIsSaving] = useState(false);
  const [outcome, setOutcome] = useState<SaveOutcome>();
  const startLoading = useLatestRequest();
  const startSaving = useLatestRequest();

  function accept(next: ProviderCatalog): void {
    setCatalog(next);
    setOrder(next.groups.map(({ groupId }) => groupId));
  }

  function ask(): void {
    const signal = startLoading();
    const answer = connect().getSub2ApiCatalog({ signal });
    void answer.then(({ errCode, errMessage, data }) => {
      if (signal.aborted) return;
      setIsLoading(false);
      if (errCode !== 0) setLoadError(errMessage || t("aiSettingsLoadFailedFallback"));
      else if (!isCatalog(data)) setLoadError(t("aiSettingsLoadFailedRetry"));
      else {
        accept(data);
        setOutcome(undefined);
      }
    });
  }

  function load(): void {
    setIsLoading(true);
    setLoadError("");
    ask();
  }

  async function save(): Promise<void> {
    const signal = startSaving();
    setIsSaving(true);
    setOutcome(undefined);
    const answer = await connect().updateSub2ApiProviderPreference(order, { signal });
    if (signal.aborted) return;
    setIsSaving(false);
    const { errCode, errMessage, data } = answer;
    if (errCode === 0 && isCatalog(data)) {
      accept(data);
      setOutcome({ isSaved: true });
    } else {
      const error = (errCode !== 0 && errMessage) || t("aiPreferenceSaveFailedFallback");
      setOutcome({ isSaved: false, error });
    }
  }

  function move(groupId: string, offset: -1 | 1): void {
    setOrder(moveProviderGroup(order, groupId, offset));
    setOutcome(undefined);
  }

  const askFirst = useEffectEvent(ask);
  useEffect(() => askFirst(), []);

  return { catalog, order, isLoading, loadError, isSaving, outcome, load, save, move };
}

/** Whoever asks has a client of their own: the shared one may turn to another server meanwhile. */
function connect() {
  const { serverUrl, apiKey } = useDesktopStore.getState().connection;
  return createApiClient(serverUrl, apiKey);
}

function isCatalog(data: ProviderCatalog | undefined): data is ProviderCatalog {
  return Array.isArray(data?.groups);
}

/** Each request of a kind gives up the one before, and so does the end of the view. */
function useLatestRequest(): () => AbortSignal {
  const latest = useRef<AbortController>(undefined);
  useEffect(() => () => latest.current?.abort(), []);
  return () => {
    latest.current?.abort();
    latest.current = new AbortController();
    return latest.current.signal;
  };
}
