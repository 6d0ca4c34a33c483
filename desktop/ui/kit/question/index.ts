/** Questions to the user, which any code may ask: a view as well as an action of the store. */
export interface DesktopConfirmOptions {
  title: string;
  description?: string;
  /** Listed under the description. */
  details?: string[];
  confirmLabel?: string;
  /** Null leaves only the confirm button. */
  cancelLabel?: string | null;
  /** Another way to go on, with a button of its own. */
  otherLabel?: string;
  /** "danger" where the user loses something. */
  tone?: "default" | "warning" | "danger";
}

/** False when the user has closed the question. */
export type DesktopAnswer = boolean | "other";

type DesktopConfirmHandler = (options: DesktopConfirmOptions) => Promise<DesktopAnswer>;

let askUser: DesktopConfirmHandler | undefined;

/** Whoever shows questions. Answers how to stop; only the last one to come is asked. */
export function setDesktopConfirmHandler(handler: DesktopConfirmHandler): () => void {
  askUser = handler;
  return () => {
    if (askUser === handler) askUser = undefined;
  };
}

/** False also when the user closes the question without an answer, and at once where nobody can show it. */
export async function requestDesktopConfirm(options: DesktopConfirmOptions): Promise<boolean> {
  return (await requestDesktopChoice(options)) === true;
}

/** A question with `otherLabel`. */
export async function requestDesktopChoice(options: DesktopConfirmOptions): Promise<DesktopAnswer> {
  return askUser ? askUser(options) : false;
}

/** Tells something that has one answer, and settles when it was read. */
export async function requestDesktopAlert(
  options: Omit<DesktopConfirmOptions, "cancelLabel">,
): Promise<void> {
  await requestDesktopConfirm({ ...options, cancelLabel: null });
}
