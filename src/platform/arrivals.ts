/**
 * What comes up under a finger without its doing. A dialog arrives with a movement, and so does
 * whatever a reply changes in an open one: the next step, a sum, a button that is free again.
 * Nothing that moves so takes a tap: see `guardTaps`.
 */
import { onBeforeUnmount, onMounted, type ObjectDirective } from 'vue';

/** Whoever sees something change can't hold back a finger that comes down within this time. */
const duration = 300;
/** Figures that change again within this time tell how something goes on, and would never rest. */
const counting = 10_000;

/** Running, and neither endless, as what waits is, nor the transition of a pressed button. */
const isComingUp = (element: Element): boolean =>
  element.getAnimations().some((animation) => !(animation instanceof CSSTransition) && animation.effect?.getTiming().iterations !== Infinity);

export function isUnderArrival(target: Element | null): boolean {
  for (let element = target; element; element = element.parentElement) if (isComingUp(element)) return true;
  return false;
}

function arrive(element: Element): void {
  const movement = element.animate([{ transform: 'translateY(3px)' }, { transform: 'none' }], { duration, easing: 'ease-out' });
  // A busy browser would let it stand still at first.
  movement.startTime = document.timeline.currentTime;
}

/** What a tap, a key, a choice or the way back brings at once was awaited. */
const isByUser = (event: Event | undefined): boolean => event instanceof UIEvent || ['change', 'popstate'].includes(event?.type ?? '');

/** For what comes to light when something above it goes. */
export function arriveUnasked(element: Element | null | undefined): void {
  if (element && !isByUser(window.event)) arrive(element);
}

/** For a part of a page that a reply may bring up. */
export const vArriving: ObjectDirective<Element> = { mounted: (element) => arriveUnasked(element) };

/** Without what only tells how things stand, as while a list loads: nobody agrees to that. */
const textOf = (nodes: NodeList): string =>
  Array.from(nodes, (node) => (node instanceof Text || (node instanceof Element && !node.matches('[role=status]')) ? node.textContent : ''))
    .join('')
    .trim();
const withoutFigures = (text: string): string => text.replace(/\d+/g, '');

/** For the box of a dialog on a page. The buttons in its footer agree to all that stands above them. */
export function useArrivals(box: () => Element | null): void {
  const countedAt = new WeakMap<Element, number>();

  function goesOnCounting(place: Element): boolean {
    const before = countedAt.get(place) ?? -Infinity;
    countedAt.set(place, performance.now());
    return performance.now() - before < counting;
  }

  /** Where something changed that the user may have read or aimed at. What a list gets in addition is neither. */
  function placeOf({ type, target, oldValue, removedNodes, addedNodes }: MutationRecord): Element | undefined {
    const place = target instanceof Element ? target : target.parentElement;
    if (!place || place.closest('[role=status]')) return undefined;
    const foot = place.closest('footer');
    if (type === 'attributes') return place.matches('button') ? (foot ?? place) : undefined;
    const [before, now] = type === 'characterData' ? [oldValue!, target.textContent!] : [textOf(removedNodes), textOf(addedNodes)];
    if (before === now || (!before && !foot)) return undefined;
    return withoutFigures(before) === withoutFigures(now) && goesOnCounting(place) ? undefined : (foot ?? place);
  }

  const observer = new MutationObserver((changes) => {
    if (isByUser(window.event)) return;
    const places = new Set(changes.map(placeOf).filter((place) => place !== undefined));
    const foot = box()?.querySelector(':scope > footer');
    if (foot && places.size > 0) places.add(foot);
    places.forEach(arrive);
  });

  onMounted(() =>
    observer.observe(box()!, {
      subtree: true,
      childList: true,
      characterData: true,
      characterDataOldValue: true,
      attributeFilter: ['aria-disabled', 'aria-busy'],
    }),
  );
  onBeforeUnmount(() => {
    observer.disconnect();
    arriveUnasked(box()?.closest('.phone-page'));
  });
}
