/**
 * Names in programs may have letters of any language. The component knows English ones, and would colour "días" as
 * a mistake before the keyword "as".
 */
// @ts-expect-error The component has no types for this part of it.
import { language } from "monaco-editor/languages/definitions/typescript/typescript.js";

/** Without signs such as “ and （, which are mistakes in a program. */
const OTHER_LETTERS = "\\xaa-\\u1fff\\u3040-\\ufdff";

// JavaScript shares them.
const [names, types] = language.tokenizer.common;
names[0] = new RegExp(`#?[a-z_$${OTHER_LETTERS}][\\w$${OTHER_LETTERS}]*`);
types[0] = new RegExp(`[A-Z][\\w$${OTHER_LETTERS}]*`);
