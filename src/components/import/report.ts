/** What an import tells while it runs and once it has ended. */
export interface ImportReport {
  readonly state: 'running' | 'done' | 'failed';
  readonly title: string;
  readonly text?: string;
  /** 0 to 100. */
  readonly percent?: number;
  /** What was not imported, and why. A line may have several rows. */
  readonly failures?: {
    readonly title: string;
    readonly lines: readonly string[];
    /** Such as copying their numbers. */
    readonly action?: { readonly label: string; readonly run: () => unknown };
  };
}

/** An import that the server goes on with after the upload. */
export interface FollowedImport<Task> {
  /** The task as it stands. */
  readonly fetch: () => Promise<{ success: boolean; message?: string; result?: Task | null }>;
  /** Without a task: the server knows of none. */
  readonly report: (task: Task | undefined) => ImportReport;
  /** Stands for the task while the server has told nothing of it. */
  readonly started: Task;
  /** Told when the server has taken the file. */
  readonly accepted?: string;
  /** Shows a task of earlier when the dialog opens. */
  readonly resume?: boolean;
  /** Makes the server forget an ended task. The report then takes the form's place until the user starts anew. */
  readonly clear?: () => Promise<unknown>;
  /** Milliseconds between the questions to the server. */
  readonly interval?: number;
}
