import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useRef, useState } from "react";
import { showError } from "../../store/index.ts";

/** Older conversations or messages that the page does not hold yet. */
export interface EarlierPages {
  hasMore: boolean;
  isLoading?: boolean;
  /** Puts the next of them with those that the page holds. */
  onLoad(): Promise<void>;
}

/** Loads them one page at a time. A failure stands where they are asked for, until that is tried again. */
export function useEarlierPages(pages: EarlierPages | undefined, failureText: string) {
  const isAsked = useRef(false);
  const [isLoading, setIsLoading] = useState(false);
  const [error, setError] = useState<string>();
  return {
    hasMore: pages?.hasMore ?? false,
    isLoading: isLoading || pages?.isLoading === true,
    error,
    /** Whether there are more now. */
    async load(): Promise<boolean> {
      if (!pages?.hasMore || pages.isLoading || isAsked.current) return false;
      isAsked.current = true;
      setIsLoading(true);
      setError(undefined);
      try {
        await pages.onLoad();
        return true;
      } catch (failure) {
        const text = translateOrvantaError(failure, failureText);
        setError(text);
        showError(text);
        return false;
      } finally {
        isAsked.current = false;
        setIsLoading(false);
      }
    },
  };
}
