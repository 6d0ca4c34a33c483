/*
 * Puts a question to a language model and accepts its answer only if it is exactly one of the
 * configured category names. Categories and user description are checked and trimmed in the
 * constructor, so a bad definition throws before any run; the question itself is checked on each
 * run. The prompt builder and the final comparison read the same trimmed categories, which is what
 * lets the name shown to the model match the name tested afterwards.
 */
import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError } from "../../../base/errors/index.ts";
import { getLLMProvider } from "../../../stores/models/index.ts";
import type {
  WorkflowLLMChatInput,
  WorkflowLLMProviderSource,
} from "../../../stores/models/types.ts";
import type { WorkflowContext } from "../../run/context.ts";
import { BaseNode } from "../index.ts";

const STANDARD_NAME = "question-classifier";

export interface QuestionClassifierCategory {
  name: string;
  description: string;
}

export interface QuestionClassifierNodeOptions<
  Categories extends readonly QuestionClassifierCategory[] = readonly QuestionClassifierCategory[],
> {
  name?: string;
  provider?: WorkflowLLMProviderSource;
  categories: Categories;
  /** Who asks, as the model should know it. */
  userDescription: string;
  /**
   * Replaces the default system text when set. A `system` key inside `settings` has no effect,
   * because this value is spread later.
   */
  system?: string;
  /** Settings of the model request, over the node's own. */
  settings?: Record<string, unknown>;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/** Lets a model choose one of a fixed set of categories; the empty text when none fits. */
export class QuestionClassifierNode<CategoryName extends string = string> extends BaseNode<
  string,
  CategoryName | ""
> {
  readonly #options: QuestionClassifierNodeOptions;

  constructor(options: QuestionClassifierNodeOptions) {
    super({ ...options, name: options.name ?? STANDARD_NAME, standardName: STANDARD_NAME });
    // The checked copies replace the caller's values, so later code can count on trimmed,
    // non-empty texts and unique names.
    this.#options = {
      ...options,
      categories: readCategories(options.categories),
      userDescription: readRequiredText(options.userDescription, "userDescription"),
    };
  }

  async execute(input: string, context: WorkflowContext): Promise<CategoryName | ""> {
    const { provider, categories, settings = {}, system } = this.#options;
    const model = getLLMProvider(context, this.name, provider);
    const question = readRequiredText(input, "question");
    // Spread order sets the precedence: `settings` may override the temperature and the token
    // limit, but system, prompt and abort signal come last and can't be replaced. With settings `{
    // temperature: 0.2 }` the request has temperature 0.2 and still 50 tokens.
    const ask = (limit: WorkflowLLMChatInput) =>
      model.chat({
        temperature: 0,
        ...limit,
        ...settings,
        system: system ?? "You are a strict question classifier.",
        prompt: this.#createPrompt(question),
        abortSignal: context.abortSignal,
      });
    let { text, finishReason } = await ask({ maxOutputTokens: 50 });
    // A model that reasons may have used them up before its first word.
    if (text.trim() === "" && finishReason === "length" && !("maxOutputTokens" in settings)) {
      // Asks once more without a limit. A `maxOutputTokens` key in the settings rules this out,
      // since the second request would carry the same limit again.
      ({ text } = await ask({}));
    }
    const answer = text.trim();
    // The match is exact, including case: for a category "plants", the answer " plants\n" is
    // trimmed and accepted, while "Plants" gives the empty text.
    const isCategory = categories.some((category) => category.name === answer);
    return isCategory ? (answer as CategoryName) : "";
  }

  #createPrompt(question: string): string {
    const { categories, userDescription } = this.#options;
    return [
      "Classify the question into exactly one allowed category.",
      "Return only the category name. Do not return JSON, markdown, explanations, or extra text.",
      "If no allowed category fits, return an empty string.",
      "",
      "User description:",
      userDescription,
      "",
      "Allowed categories:",
      ...categories.map(({ name, description }, index) => `${index + 1}. ${name}: ${description}`),
      "",
      "Question:",
      question,
    ].join("\n");
  }
}

/**
 * The `const` type parameter keeps the names as literal types, so the node's output type is the
 * union of the names instead of plain `string`.
 */
export function createQuestionClassifierNode<
  const Categories extends readonly QuestionClassifierCategory[],
>(
  options: QuestionClassifierNodeOptions<Categories>,
): QuestionClassifierNode<Categories[number]["name"]> {
  return new QuestionClassifierNode(options);
}

function readCategories(
  categories: readonly QuestionClassifierCategory[],
): QuestionClassifierCategory[] {
  if (!Array.isArray(categories) || categories.length === 0) {
    throw createDefinitionError("Question classifier categories are required.");
  }
  const read = categories.map((category: Partial<QuestionClassifierCategory> | null, index) => ({
    name: readRequiredText(category?.name, `categories[${index}].name`),
    description: readRequiredText(category?.description, `categories[${index}].description`),
  }));
  // Duplicates are sought among the trimmed names, so " plants " and "plants" collide.
  const names = new Set<string>();
  for (const { name } of read) {
    if (names.has(name)) {
      throw createDefinitionError(`Question classifier category "${name}" is duplicated.`, {
        category: name,
      });
    }
    names.add(name);
  }
  return read;
}

/**
 * Missing and blank values fail alike. It serves the definition's fields as well as the question
 * of a run.
 */
function readRequiredText(value: unknown, field: string): string {
  const text = readTrimmedString(value);
  if (text) return text;
  throw createDefinitionError(`Question classifier field "${field}" is required.`, { field });
}

function createDefinitionError(message: string, metadata?: Record<string, unknown>): WorkflowError {
  return new WorkflowError({
    type: "input_validation",
    message,
    nodeName: STANDARD_NAME,
    metadata,
  });
}
