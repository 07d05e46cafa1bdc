/**
 * For what comes up under the finger, as `@click.capture` of its animated cover: the second tap of
 * a double tap was meant for what opened it, not for the button that has taken its place.
 */
export function dropEarlyTap(event: MouseEvent): void {
  const byKey = event.detail === 0;
  if (byKey || (event.currentTarget as Element).getAnimations().length === 0) return;
  event.stopPropagation();
  event.preventDefault();
}
