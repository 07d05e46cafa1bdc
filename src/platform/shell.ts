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

export interface NativeScanOptions {
  /** Names such as "CODE_128". */
  readonly formats: readonly string[];
  /** Reads code after code; else the window closes after the first. */
  readonly continuous: boolean;
  /** Waits after each read until the user or `resumeScanByJs` continues. */
  readonly pauseAfterMark?: boolean;
  readonly hintText?: string;
  readonly emptyText?: string;
  readonly finishText?: string;
  readonly captureSnapshot?: boolean;
  readonly vibrate: boolean;
  readonly smartZoom: boolean;
  /** `photoPath` is one that pictures can show and `readFile` can read. */
  readonly success: (result: { content?: string; photoPath?: string }) => void;
  /** Ends the scan. The message is for the user. */
  readonly fail: (error?: Error) => void;
  /** Follows every close. */
  readonly closed: () => void;
  /** The window's own button to continue. */
  readonly resume?: () => void;
  /** The window's own button to finish; the window stays open. */
  readonly finish?: () => void;
}

/** The scan plugin: a camera window with a list below, sounds and voice, and the broadcasts of PDA scan heads. */
export interface ScanPlugin {
  openScanByJs?(options: NativeScanOptions): void;
  /** Takes the list panel as JSON. */
  updateScanPanelByJs?(panel: string): void;
  resumeScanByJs?(): void;
  closeScanByJs?(): void;
  showScanToastByJs?(message: string): void;
  playCountFeedbackByJs?(ok: boolean): void;
  /** True when the voice was played. */
  playLogisticsVoiceByJs?(ok: boolean): boolean;
  /** Takes comma-joined names of intent actions and of extras; gives an empty text or what went wrong. */
  startPdaBroadcastByJs?(actions: string, extras: string): string;
  stopPdaBroadcastByJs?(): void;
  /** True while a broadcast is waiting; makes the next one current. */
  pollPdaBroadcastByJs?(): boolean;
  /** Of the current broadcast: 0 kind ("hit" with a code), 1 code, 2 intent action, 3 extras as text. */
  pdaBroadcastFieldByJs?(index: number): string;
}

/** An Android broadcast. Byte arrays come as lists of numbers. */
export interface BroadcastIntent {
  readonly action?: string;
  readonly extras?: Readonly<Record<string, unknown>>;
  readonly dataString?: string;
}

export interface ActivityIntent {
  readonly action?: string;
  readonly category?: string;
  readonly type?: string;
  /** Address of what a result is about: "content://…" or "file://…". */
  readonly data?: string;
}

export type ActivityResultListener = (requestCode: number, resultCode: number, intent?: ActivityIntent | null) => void;

/** Android's activities, and the content that other apps hand over by its address. */
export interface AndroidServices {
  /** Gets every result; whoever sets it passes on those that are not its own. */
  onActivityResult?: ActivityResultListener;
  startActivityForResult(intent: ActivityIntent, requestCode: number): void;
  /** A column of the first row that the content resolver finds. */
  queryContent(address: string, column: '_display_name' | '_data'): Promise<string | null>;
  /** What the phone calls files of the content's MIME type, without dot. */
  extensionOfContent(address: string): Promise<string | null>;
  /** Saves content in a folder of the app's private documents, made where missing. Gives the copy's path and bytes. */
  copyContent(address: string, folder: string, name: string): Promise<{ path: string; size: number }>;
  /** Path of the storage that the phone calls "primary". */
  readonly externalStorage: string;
}

/** The file picker plugin of iOS. */
export interface FilePickerPlugin {
  chooseFileByJs(
    options: { extension: string[]; count: number },
    onSuccess: (reply?: { success?: boolean; paths?: string[] }) => void,
    onCancel: () => void,
  ): void;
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
  removeFile?(path: string): Promise<void>;
  android?: AndroidServices;
  filePicker?: FilePickerPlugin;
  quentaScan?: ScanPlugin;
  /** Android only: hears broadcasts with one of the actions. Gives the way to stop. */
  registerReceiver?(actions: readonly string[], receive: (intent: BroadcastIntent) => void, flags?: number): () => void;
  /** Android only: plays a tone of the system's generator and lets the generator go afterwards. */
  playTone?(request: { stream: number; volume: number; tone: number; duration: number }): void;
}

declare global {
  interface Window {
    velquoShell?: NativeShell;
  }
}

export function nativeShell(): NativeShell | undefined {
  return window.velquoShell;
}
