/// <reference types="vite/client" />

/** Of the package `orvanta` with which the page was built. */
declare const __CORE_VERSION__: string;
