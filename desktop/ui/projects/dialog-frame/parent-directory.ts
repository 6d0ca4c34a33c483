import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useState } from "react";

export interface ParentDirectory {
  /** Empty for the usual folder. */
  path: string;
  isSelecting: boolean;
  /** What is wrong with it, or with what is to be made in it. */
  error: string;
  setError(error: string): void;
  /** Asks the user; whoever answers nothing keeps what was chosen before. */
  choose(): Promise<void>;
}

/** The folder in which a new project gets its own. */
export function useParentDirectory(): ParentDirectory {
  const [path, setPath] = useState("");
  const [isSelecting, setIsSelecting] = useState(false);
  const [error, setError] = useState("");

  async function choose(): Promise<void> {
    if (isSelecting) return;
    setIsSelecting(true);
    setError("");
    try {
      const chosen = await window.orvantaDesktop.selectLocalProjectParentDir();
      if (chosen) setPath(chosen);
    } catch (failure) {
      setError(translateOrvantaError(failure));
    } finally {
      setIsSelecting(false);
    }
  }

  return { path, isSelecting, error, setError, choose };
}
