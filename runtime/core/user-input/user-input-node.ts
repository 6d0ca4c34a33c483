import { readTrimmedString } from "@orvanta/shared/json";
import {
  formatParamDefault,
  readParamOption,
  type WrittenParamDefinition,
} from "@orvanta/shared/workflow-params";
import { assertWorkflowParamDefinitions, isWorkflowDateParamControl } from "../executor/index.ts";
import type { WorkflowParamDefinition } from "../executor/types.ts";
import { WorkflowError, type WorkflowErrorType } from "../../base/errors/index.ts";
import { BaseNode } from "../nodes/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import { createQuestionId, nameToIdPart } from "./request-id.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "./types.ts";

type MaybePromise<T> = T | Promise<T>;

/** What a question may take from the input of the node that asks it. */
export interface UserInputRequestDefinition {
  title?: string;
  description?: string;
  params?: readonly WrittenParamDefinition[];
  defaultValues?: Record<string, unknown>;
}

export interface UserInputNodePayload {
  errCode: number;
  errMessage: string;
  requestId: string;
  values: Record<string, unknown>;
  submittedAt: string;
}

export interface UserInputNodeOptions<
  Input = unknown,
  Output = UserInputNodePayload,
> extends UserInputRequestDefinition {
  name?: string;
  resolveRequest?(
    input: Input,
    context: WorkflowContext,
  ): MaybePromise<UserInputRequestDefinition | undefined>;
  /** Asking again in one run needs an id of its own; it must be the same when the run starts anew. */
  createRequestId?(input: Input, context: WorkflowContext): MaybePromise<string | undefined>;
  format?(
    payload: UserInputNodePayload,
    input: Input,
    context: WorkflowContext,
  ): MaybePromise<Output>;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/**
 * Asks the user to fill in a form.
 *
 * A run does not wait for the answer: it ends as "waiting_for_input" and is started again from the
 * beginning with all answers so far. The node then finds its answer by the request's id.
 */
export class UserInputNode<Input = unknown, Output = UserInputNodePayload> extends BaseNode<
  Input,
  Output
> {
  readonly #options: UserInputNodeOptions<Input, Output>;

  constructor(options: UserInputNodeOptions<Input, Output> = {}) {
    const { name = "user-input", historyLimit, metadata } = options;
    const title =
      readTrimmedString(options.title) ?? readTrimmedString(options.name) ?? "User input";
    super({
      name,
      standardName: "user-input",
      historyLimit,
      metadata: { type: "user-input", title, ...metadata },
    });
    assertWorkflowParamDefinitions(options.params);
    this.#options = options;
  }

  async execute(input: Input, context: WorkflowContext): Promise<Output> {
    const request = await this.createRequest(input, context);
    const answer = await context.userInput?.getResolvedInput(request.requestId, request);
    if (!answer) return this.#ask(request, context);
    const payload: UserInputNodePayload = {
      errCode: 0,
      errMessage: "",
      requestId: answer.requestId,
      values: answer.values,
      submittedAt: toIsoText(answer.submittedAt),
    };
    if (this.#options.format) return this.#options.format(payload, input, context);
    return payload as unknown as Output;
  }

  async createRequest(input: Input, context: WorkflowContext): Promise<WorkflowUserInputRequest> {
    const options = this.#options;
    const definition = await options.resolveRequest?.(input, context);
    const requestId =
      (await options.createRequestId?.(input, context)) ||
      createDefaultRequestId(context, this.name);
    const params = definition?.params ?? options.params;
    if (!Array.isArray(params)) {
      throw new Error(`User input node "${this.name}" has no params: nothing can be asked.`);
    }
    assertWorkflowParamDefinitions(params);
    const description = readTrimmedString(definition?.description ?? options.description);
    const defaultValues = definition?.defaultValues ?? options.defaultValues;
    return {
      requestId,
      nodeName: this.name,
      title: readTrimmedString(definition?.title) ?? readTrimmedString(options.title) ?? this.name,
      ...(description && { description }),
      params: params.map(cloneParamDefinition),
      ...(defaultValues && { defaultValues: { ...defaultValues } }),
      metadata: { ...this.metadata },
      createdAt: new Date(),
    };
  }

  /** Puts the question to the user, which ends the run; whatever happens, it fails. */
  async #ask(request: WorkflowUserInputRequest, context: WorkflowContext): Promise<never> {
    const { userInput, abortSignal } = context;
    const { requestId } = request;
    const name = `User input node "${this.name}"`;
    const fail = (type: WorkflowErrorType, message: string) => {
      const reason = type === "execution_aborted" && { reason: "user_cancelled" };
      const metadata = { request, ...reason };
      return new WorkflowError({ type, message, nodeName: this.name, metadata });
    };
    const cancelled = (when: string) => fail("execution_aborted", `${name} was cancelled ${when}`);

    if (!userInput) {
      throw fail("user_input_required", `${name} requires a runtime userInput handler.`);
    }
    if (abortSignal?.aborted) throw cancelled(`before it could pause for input "${requestId}".`);
    try {
      await userInput.requestInput(request);
    } catch (failure) {
      throw abortSignal?.aborted ? cancelled(`while waiting for request "${requestId}".`) : failure;
    }
    if (abortSignal?.aborted) throw cancelled(`after registering request "${requestId}".`);
    throw fail("user_input_required", `${name} is waiting for request "${requestId}".`);
  }
}

export function createUserInputNode<Input = unknown, Output = UserInputNodePayload>(
  options?: UserInputNodeOptions<Input, Output>,
): UserInputNode<Input, Output> {
  return new UserInputNode(options);
}

/** The same in every attempt of one run, because the run's id stays the same. */
export function createDefaultRequestId(context: WorkflowContext, nodeName: string): string {
  return createQuestionId(context.metadata, nameToIdPart(nodeName, "user-input"));
}

/** As a form takes it. */
export function cloneParamDefinition(param: WrittenParamDefinition): WorkflowParamDefinition {
  const { options, accept, defaultValue, ...copy } = param;
  return {
    ...copy,
    ...(defaultValue !== undefined && { defaultValue: formatParamDefault(defaultValue) }),
    ...(accept && { accept: [...accept] }),
    ...(options &&
      !isWorkflowDateParamControl(param.control) && {
        options: options.map(readParamOption),
      }),
  };
}

/** Answers come from outside, as texts; one that is no time stays as it is. */
function toIsoText(time: WorkflowUserInputResolved["submittedAt"]): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? String(time) : date.toISOString();
}
