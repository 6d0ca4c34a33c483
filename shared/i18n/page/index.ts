/** What only the page needs: i18next for its components, and the forms of dates and numbers. */
export { i18n, loadLateTexts, setHtmlLang } from "../instance/i18next.ts";
export * from "./formatting.ts";
export * from "./text-descriptors.ts";
