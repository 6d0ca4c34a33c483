import path from "node:path";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** Builds the page into `desktop/dist/ui`, from where the host serves it. */
export default defineConfig({
  root: path.join(import.meta.dirname, "ui"),
  publicDir: path.join(import.meta.dirname, "..", "build"),
  plugins: [react()],
  build: {
    outDir: path.join(import.meta.dirname, "dist", "ui"),
    emptyOutDir: true,
    target: "chrome120",
    chunkSizeWarningLimit: 4000,
  },
  server: { port: 5199, strictPort: true, hmr: { protocol: "ws", host: "localhost" } },
});
