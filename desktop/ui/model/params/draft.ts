import type { ParamFormValues } from "./form-values.ts";

/** What somebody has entered for the parameters of a run. It outlives the view in which they have entered it. */
export interface ParamsDraft {
  /** The arguments that it comes to. Empty as long as nobody has entered anything. */
  argsText: string;
  /** The user writes the arguments by hand. */
  isTyped?: boolean;
  /** What the form shows, to the letter. Once the parameters are others, what was entered stays. */
  form?: { signature: string; values: ParamFormValues };
  /**
   * Values that nobody has entered, though the text holds them: defaults, and what the project's own code has filled
   * in. As long as they stand there unchanged, they follow the project.
   */
  given?: ParamFormValues;
}

export const EMPTY_PARAMS_DRAFT: ParamsDraft = { argsText: "" };
