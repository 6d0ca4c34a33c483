/*
 * Chooses what stands in the body of the composer, and the first case that fits wins: a message
 * box where default input is accepted, raw arguments where there is no form, a single prompt
 * field, or else the plain form. It keeps no state of its own; values and changes go through the
 * input it is given.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { ComposerFields } from "../../../kit/sheets/index.ts";
import {
  isConversationTextParam,
  isMainParam,
  isParamVisible,
  readParamFormValue,
} from "../../../model/params/index.ts";
import { IssueList, ParamsInputForm, RawArgsTextarea } from "../../input/index.ts";
import { MessageBox } from "./message-box.tsx";
import { MessageFiles } from "./message-files.tsx";
import { PromptField } from "./prompt-field.tsx";
import type { MessageInput } from "./use-message-input.ts";

interface ComposerBodyProps {
  conversationId: string;
  input: MessageInput;
  boxRef: RefObject<HTMLTextAreaElement | null>;
  advancedToggleRef: RefObject<HTMLButtonElement | null>;
  onSubmit(): void;
}

/** The message alone, one question of the project's own, all its parameters, or typed arguments. */
export function ComposerBody(props: ComposerBodyProps) {
  // The props are also kept whole, because the parameter form takes them all.
  const { conversationId, input, boxRef, onSubmit } = props;
  const { accepted, draft, params, composer } = input;
  const { t } = useTranslation("common");
  if (accepted) {
    return (
      <>
        <MessageBox
          conversationId={conversationId}
          draft={draft}
          accepted={accepted}
          boxRef={boxRef}
          onSubmit={onSubmit}
        />
        <ParamsInputForm {...props} />
      </>
    );
  }
  if (!input.isForm) {
    return (
      <>
        <RawArgsTextarea
          textareaRef={boxRef}
          ariaLabel={t("input")}
          placeholder={t("enterArgsPlaceholder")}
          value={input.argsText}
          onChange={input.setArgsText}
          onSubmit={onSubmit}
        />
        <MessageFiles files={input.message.attachments} onRemove={input.removeFile} />
      </>
    );
  }
  const prompt = findPrompt(input);
  if (!prompt) {
    return (
      <ComposerFields>
        <ParamsInputForm {...props} />
      </ComposerFields>
    );
  }
  // The prompt is left out of the form below, so that it is not asked for twice. Its issues are
  // therefore listed here, next to its own field.
  return (
    <>
      <PromptField
        param={prompt}
        value={readParamFormValue(composer.formValues, prompt.name)}
        textareaRef={boxRef}
        onChange={(text) => input.changeParam(prompt.name, () => text)}
        onSubmit={onSubmit}
      />
      <ComposerFields>
        <IssueList params={[prompt]} issues={input.issues} />
      </ComposerFields>
      <ParamsInputForm {...props} params={params.filter((param) => param !== prompt)} />
    </>
  );
}

/** What a project asks for when that is one text, and nothing else has a place in the form. */
function findPrompt({ params, resolver }: MessageInput): WorkflowParamDefinition | undefined {
  // Only main parameters that the resolver's states leave visible count. Of two main texts with
  // one hidden, the other becomes the prompt; with both visible there is none, and the form shows
  // them together.
  const main = params.filter(
    (param) => isMainParam(param) && isParamVisible(resolver.states, param.name),
  );
  // A single main parameter that is not a conversation text gives no prompt either, so it is asked
  // for in the form.
  return main.length === 1 && isConversationTextParam(main[0]!) ? main[0] : undefined;
}
