/** Parameters that are chosen with one press beside the composer's button. */
export { QuickParamOptions } from "./quick-param-options.tsx";
