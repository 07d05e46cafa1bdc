/*
 * Finds faint texts by working out, inside the page, the contrast that each one has with its
 * ground. Colours come from the computed styles, and translucent ones are mixed with what lies
 * below, up through the parents. Texts and placeholders go through the same check, which keeps one
 * finding for each pairing of class and colour.
 */
import type { Page } from 'playwright-core';

interface FaintText {
  readonly text: string;
  readonly contrast: number;
  readonly colour: string;
}

/** The page's texts that stand out too little from their ground: below 4.5 to 1. Those over photographs are left out. */
export async function faintTexts(page: Page): Promise<FaintText[]> {
  // Functions that run through tsx call this helper, which the page doesn't have.
  await page.evaluate('globalThis.__name = (named) => named');
  return page.evaluate(() => {
    type Colour = [red: number, green: number, blue: number, alpha: number];
    // Takes all colours out of a style value, so a gradient yields several and "none" yields an
    // empty list. "rgb(255, 0, 0)" becomes [255, 0, 0, 1], as a missing alpha means opaque.
    const colours = (text: string): Colour[] =>
      (text.match(/rgba?\([^)]+\)/g) ?? []).map((colour) => {
        const [red = 0, green = 0, blue = 0, alpha = 1] = colour.match(/[\d.]+/g)!.map(Number);
        return [red, green, blue, alpha];
      });
    // Mixes by the alpha of the upper colour: black at 0.5 over white gives 127.5 in each part.
    // The ground below is taken as opaque.
    const over = (above: Colour, below: Colour): Colour => {
      const mixed = [0, 1, 2].map((part) => above[part]! * above[3] + below[part]! * (1 - above[3]));
      return [mixed[0]!, mixed[1]!, mixed[2]!, 1];
    };
    // The relative luminance of the WCAG, from 0 for black to 1 for white.
    const brightness = (colour: Colour): number => {
      const [red, green, blue] = colour.slice(0, 3).map((part) => {
        const share = part / 255;
        return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
      });
      return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
    };
    // Sorting makes the order of the two colours irrelevant. The result runs from 1 for equal
    // colours to 21 for black on white.
    const contrastOf = (one: Colour, other: Colour): number => {
      const [dark, light] = [brightness(one), brightness(other)].sort((a, b) => a - b);
      return (light! + 0.05) / (dark! + 0.05);
    };

    /** Every colour that the ground of an element may have: a gradient has several. None over a photograph. */
    function groundsOf(element: Element | null): Colour[] {
      if (!element) return [[255, 255, 255, 1]];
      const { backgroundColor, backgroundImage } = getComputedStyle(element);
      if (backgroundImage.includes('url(')) return [];
      const painted = [...colours(backgroundImage), ...colours(backgroundColor).filter((colour) => colour[3] > 0)];
      if (painted.length === 0) return groundsOf(element.parentElement);
      if (painted.every((colour) => colour[3] === 1)) return painted;
      // Pairs each colour here with each possible ground below: two over two give four. Over a
      // photograph the list below is empty, and so is the result.
      return groundsOf(element.parentElement).flatMap((below) => painted.map((colour) => over(colour, below)));
    }

    // Opacity isn't inherited but multiplies: 0.5 inside a parent of 0.5 shows at 0.25.
    function opacityOf(element: Element | null): number {
      return element ? Number(getComputedStyle(element).opacity) * opacityOf(element.parentElement) : 1;
    }

    const found = new Map<string, { text: string; contrast: number; colour: string }>();
    function check(element: Element, text: string, colour: string): void {
      const isVisible = element.getClientRects().length > 0 && getComputedStyle(element).visibility === 'visible';
      // What can't be used may look so.
      if (!text.trim() || !isVisible || element.closest(':disabled, [aria-disabled=true]')) return;
      const [red, green, blue, alpha] = colours(colour)[0]!;
      const contrasts = groundsOf(element).map((ground) => contrastOf(over([red, green, blue, alpha * opacityOf(element)], ground), ground));
      // Where along a gradient the text stands isn't known.
      const contrast = Math.max(...contrasts);
      const place = `${element.className} ${colour}`;
      // Fainter ones are decoration.
      if (contrast > 1.5 && contrast < 4.495 && !found.has(place)) found.set(place, { text: text.trim().slice(0, 30), contrast, colour });
    }

    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const element = texts.currentNode.parentElement!;
      check(element, texts.currentNode.textContent!, getComputedStyle(element).color);
    }
    for (const field of document.querySelectorAll<HTMLInputElement>('[placeholder]')) {
      // A placeholder shows only while its field is empty, and the tree of texts doesn't contain
      // it.
      if (!field.value) check(field, field.placeholder, getComputedStyle(field, '::placeholder').color);
    }
    return [...found.values()];
  });
}
