/** Moving the window by its title bars. */
export { windowTitlebar } from "./window-drag.ts";
