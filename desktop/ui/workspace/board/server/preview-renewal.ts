/** The address of a server board's page is good for a while only. */

export const KANBAN_PREVIEW_CAPABILITY_REFRESH_LEAD_MS = 60_000;
const KANBAN_PREVIEW_CAPABILITY_RETRY_MS = 15_000;
/** A timer that is to wait longer does not wait at all. */
const LONGEST_DELAY_MS = 2 ** 31 - 1;

interface PreviewRenewal {
  /** Without one, or with one that is no date, the address stays good. */
  expiresAt?: string;
  /** The first renewal waits so long in any case. */
  minDelayMs?: number;
  refresh(): Promise<void>;
  /** It is tried again. */
  onFailure(failure: { expired: boolean }): void;
}

/** Renews the address a minute before its end, until that has succeeded or the answered function is called. */
export function scheduleKanbanPreviewCapabilityRefresh(renewal: PreviewRenewal): () => void {
  const { expiresAt, minDelayMs = 0, refresh, onFailure } = renewal;
  let isCancelled = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const renew = async () => {
    try {
      await refresh();
    } catch {
      if (isCancelled) return;
      timer = setTimeout(renew, KANBAN_PREVIEW_CAPABILITY_RETRY_MS);
      onFailure({ expired: Date.parse(expiresAt!) <= Date.now() });
    }
  };
  const delay = getKanbanPreviewCapabilityRefreshDelay(expiresAt, Date.now());
  if (delay !== undefined) timer = setTimeout(renew, Math.max(delay, minDelayMs));
  return () => {
    isCancelled = true;
    clearTimeout(timer);
  };
}

export function getKanbanPreviewCapabilityRefreshDelay(
  expiresAt: string | undefined,
  now: number,
): number | undefined {
  const delay = Date.parse(expiresAt ?? "") - now - KANBAN_PREVIEW_CAPABILITY_REFRESH_LEAD_MS;
  return Number.isNaN(delay) ? undefined : Math.min(Math.max(delay, 0), LONGEST_DELAY_MS);
}
