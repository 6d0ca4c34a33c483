export { DiagramTraceDrawer } from "./trace-drawer.tsx";
