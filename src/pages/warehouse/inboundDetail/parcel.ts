/**
 * The parcel on the page as one value, replaced whole for each number: whatever was learned of one is gone with it,
 * and a late reply finds another parcel.
 */
import type { RelatedOrderProgress } from '@/api/kit-match';
import type { WrittenParcel } from '@/api/parcel-changes';
import type { Id } from '@/api/values';
import type { MatchPreview } from '@/api/warehouse';

/** A stored record that is being modified. */
interface OpenRecord {
  readonly id: Id;
  readonly barcode: string;
  readonly isMatched: boolean;
  /** As it would be written without a change. */
  readonly opened?: WrittenParcel;
  /** Pieces that it holds. */
  readonly count: number;
  /** Where it lies, unless in the file of this page. */
  readonly otherFile?: OtherFile;
}
interface OtherFile {
  readonly id: Id;
  readonly label: string;
}
export type RecordPlace = Pick<OpenRecord, 'id' | 'otherFile'>;

export interface Parcel {
  /** While its number or its record is asked for, after that failed, to be taken in, or a stored one to be changed. */
  readonly stage: 'looking' | 'failed' | 'new' | 'stored';
  /** What all else here belongs to; the user may be typing another one. */
  readonly barcode: string;
  /** Stays open while another number is looked up for it. */
  readonly record?: OpenRecord;
  /** A record that has to come before anything may be saved. */
  readonly awaited?: RecordPlace;
  /** It has come, and stands in a bill. */
  readonly isSettled?: boolean;
  /** Whose goods they are. */
  readonly owner?: { readonly id: string; readonly name: string };
  readonly preview?: MatchPreview;
  /** Of the orders that wait for it; missing until it is known. */
  readonly progress?: readonly RelatedOrderProgress[];
  /** When the server said that the file doesn't hold the number. */
  readonly freeSince?: number;
  /** The number has brought goods: kept on the phone since its last visit, or what its orders lack. */
  readonly goodsFrom?: 'phone' | 'orders';
}

/** Before the first scan, and after each parcel. */
export const noParcel: Parcel = { stage: 'new', barcode: '' };

/** Its number stands somewhere already, and nothing of that has been loaded. */
export const isTaken = ({ record, preview }: Parcel): boolean =>
  !record && Boolean(preview?.existingRecordId || preview?.permissionConflict || preview?.departmentDuplicate);
