/** Fetches packages of the app itself and hands them to the system's installer. */
export interface PackageInstaller {
  /**
   * Saves a web address as a file in the app's private documents ("_doc/…"). Resolves with the
   * HTTP status however the download ends; a partial file may stay. Rejects when no reply came.
   */
  download(request: {
    readonly url: string;
    readonly file: string;
    readonly retries: number;
    /** Milliseconds. */
    readonly timeout: number;
    /** Bytes so far, and in all as far as known (else 0). */
    readonly onProgress: (received: number, total: number) => void;
    readonly signal: AbortSignal;
  }): Promise<{ status: number; size: number }>;
  /** Removes such a file; nothing happens when there is none. */
  remove(file: string): Promise<void>;
  /** Resolves when the system's installer has opened; rejects with its message. */
  install(file: string): Promise<void>;
}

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
  /** Version of the installed package; without it, that of the app's own files counts. */
  installedVersion?(): Promise<{ name?: string; code?: string | number }>;
  /** Opens a web address in the system's browser or store. */
  openOutside?(address: string): void;
  packages?: PackageInstaller;
  /** A code that tells the server once which WeChat user holds the phone. */
  wechatLoginCode?(): Promise<string | undefined>;
  /** Asks the user for the platform's privacy authorisation; rejects when refused. */
  requirePrivacyAuthorize?(): Promise<void>;
  /** Shows a document in an app of the phone; rejects when none can. */
  openDocument?(file: File): Promise<void>;
  /** Content of a local file that a native part named by its path. */
  readFile?(path: string): Promise<Blob>;
}

declare global {
  interface Window {
    velquoShell?: NativeShell;
  }
}

export function nativeShell(): NativeShell | undefined {
  return window.velquoShell;
}
