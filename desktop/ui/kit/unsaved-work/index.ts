/**
 * What the user has entered and nobody has stored yet. Who holds it registers it here, and who would lose it
 * or needs it asks here, so that neither has to know the other.
 */
interface UnsavedWork {
  /** For the code editor: the text of the selected file as it stands; nothing while another one is selected. */
  getValue?: () => string | undefined;
  /** For what is lost unless the user saves it: they are asked before. */
  draft?: Draft;
  /**
   * For what is saved by itself, a moment after the last change: saves at once what waits, and settles when
   * that is stored. A save that fails has told the user so in its own place.
   */
  save?: () => Promise<unknown>;
  /** The class of what is saved, where the next of its kind reads what the last one has left. */
  kind?: object;
}

interface Draft {
  /** What stays without its view is asked about only when the window goes. */
  lostWith: "view" | "window";
  title: string;
  /** `action` is what the user is about to do. */
  describe(action: string): string;
  /** For Ctrl+S, which saves what is being written wherever the focus is. */
  save?(): void;
}

interface RegisteredWork extends UnsavedWork {
  /** Begins when the work is left. */
  lastSave?: Promise<unknown>;
  /** The user has agreed to lose it. */
  isGivenUp?: boolean;
}

const register = new Set<RegisteredWork>();
const watchers = new Set<() => void>();

/** Calls back after each change of what is registered. Answers how to stop. */
export function watchRegisteredWork(onChange: () => void): () => void {
  watchers.add(onChange);
  return () => void watchers.delete(onChange);
}

function tellWatchers(): void {
  for (const onChange of watchers) onChange();
}

/** Answers how to leave the work: what saves by itself does so for the last time, and stays known until then. */
export function registerUnsavedWork(work: UnsavedWork): () => Promise<void> {
  const registered: RegisteredWork = { ...work }; // Whoever registers twice leaves twice.
  register.add(registered);
  tellWatchers();
  return async () => {
    registered.lastSave = registered.save?.();
    if (registered.lastSave) await Promise.allSettled([registered.lastSave]);
    register.delete(registered);
    tellWatchers();
  };
}

/** Before that, the next of its kind reads what is no longer true, and its first change would bring it back. */
export async function untilLeftWorkIsSaved(kind: object): Promise<void> {
  const ofKind = [...register].filter((work) => work.kind === kind);
  await Promise.allSettled(ofKind.map(({ lastSave }) => lastSave));
}

/** The window must not go before that. */
export async function finishLateSaves(): Promise<void> {
  await Promise.allSettled([...register].map(({ save }) => save?.()));
}

/** What the code editor holds of the selected file, while it shows it. */
export function readEditorText(): string | undefined {
  for (const { getValue } of register) {
    const text = getValue?.();
    if (text !== undefined) return text;
  }
  return undefined;
}

/** Those that are lost with all views, or with the whole window. */
export function listDrafts(place: Draft["lostWith"]): Draft[] {
  const drafts = [...register].flatMap((work) => (!work.isGivenUp && work.draft) || []);
  return drafts.filter(({ lostWith }) => place === "window" || lostWith === "view");
}

/** They no longer keep the window, unless it stays all the same and the user writes on. */
export function giveUpDrafts(): void {
  setGivenUp(true);
  window.addEventListener("input", () => setGivenUp(false), { once: true });
}

function setGivenUp(isGivenUp: boolean): void {
  for (const work of register) work.isGivenUp = isGivenUp;
  tellWatchers();
}
