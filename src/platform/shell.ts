/**
 * What only a native shell around the web view can do. A shell sets `window.velquoShell`
 * before the app starts; in a plain browser it is absent. Every member is optional: the app
 * asks for what it needs and takes its other road when that is missing.
 */
export interface NativeShell {
  /** "android" or "ios"; the browser's own identification serves otherwise. */
  platform?: string;
  /** Takes log lines in place of the console. */
  log?(level: 'log' | 'warn' | 'error', location: string, parts: unknown[]): void;
  /** Leaves the app when the back key finds nothing to go back to. */
  exitApp?(): void;
  /** Asks the user for the platform's privacy authorisation; rejects when refused. */
  requirePrivacyAuthorize?(): Promise<void>;
}

declare global {
  interface Window {
    velquoShell?: NativeShell;
  }
}

export function nativeShell(): NativeShell | undefined {
  return window.velquoShell;
}
