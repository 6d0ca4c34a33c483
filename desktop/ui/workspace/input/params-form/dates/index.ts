/** Days and times in a form. Their values are exact texts, the same in every language and time zone. */
export { DateParamControl } from "./date-param-control.tsx";
