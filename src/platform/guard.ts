/** System calls that a platform may bind to the user's privacy authorisation. */
export type GuardedCall = 'clipboard' | 'images' | 'file';

let guard: (call: GuardedCall) => Promise<void> = () => Promise.resolve();

/** The guard runs before each of these calls; when it rejects, the call rejects and does nothing. */
export function guardSystemCalls(check: (call: GuardedCall) => Promise<void>): void {
  guard = check;
}

export const authorized = (call: GuardedCall): Promise<void> => guard(call);
