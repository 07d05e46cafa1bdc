/** What a single scan gives. */
export type ScanResult =
  | {
      readonly cancelled?: undefined;
      /** Empty when there was nothing to read in the barcode. */
      readonly code: string;
      /** Local picture of the label, or an empty text. */
      readonly photoPath: string;
      /** The picture's address once it is uploaded, or an empty text; never rejects. */
      readonly photoUrl: Promise<string>;
    }
  | { readonly cancelled: true };

export interface ContinuousScanOptions {
  /** Goods barcodes instead of waybills. */
  readonly barcodeType?: 'goods';
  /** Unless false, each label's picture is kept and uploaded. */
  readonly captureSnapshot?: boolean;
  /** Unless false, a code taken before is refused. */
  readonly dedupe?: boolean;
  /** Waits after each code until the user continues. */
  readonly pauseAfterMark?: boolean;
  readonly emptyText?: string;
  readonly finishText?: string;
  /** Format names, vibration and hint of the plugin's window. */
  readonly formats?: readonly string[];
  readonly vibrate?: boolean;
  readonly hintText?: string;
  /** Sound of the app's own window on each read. */
  readonly systemSound?: 'default' | 'none';
  /** The camera's share of the screen's height in the app's own window, such as "45%". */
  readonly cameraHeight?: string;
  /** False refuses a code before it is taken. */
  readonly shouldAccept?: (code: string) => boolean;
  /** A code was taken; false gives it back, so that it can be scanned again. */
  readonly onMarked?: (code: string, photoPath: string, photoUrl: Promise<string>) => unknown;
  readonly onError?: (error: Error) => void;
  /** The user closed the window, or it failed. */
  readonly onClosed?: () => void;
  readonly onFinish?: () => void;
}

export interface ScanPanelRow {
  readonly barcode: string;
  readonly status: string;
  /** Pieces; 0 shows "未计数". */
  readonly count: number;
}

/** What the page shows in the list below the camera. Empty texts stand for the usual ones. */
export interface ScanPanelState {
  /** Waybills taken. */
  readonly scanned: number;
  /** Pieces. */
  readonly totalCount: number;
  readonly rows: readonly ScanPanelRow[];
  readonly busy?: boolean;
  readonly header?: string;
  readonly status?: string;
}

export const emptyPanel: ScanPanelState = { scanned: 0, totalCount: 0, rows: [] };

export const panelHeader = ({ header, scanned, totalCount }: ScanPanelState): string =>
  header || `已扫 ${scanned} 单 · 共 ${totalCount} 件`;
