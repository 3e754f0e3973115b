import type { Page } from 'playwright-core';

/**
 * Watches a page for controls of the control kit that stand outside of the theme: they would be blue and too low.
 * Gives the function that tells which there were.
 */
export const watchTheme = async (page: Page) => {
  const watch = await page.evaluateHandle(() => {
    const found = new Set<string>();
    const look = () => {
      for (const { classList } of document.querySelectorAll('[class*="ant-"]:not(.morvela, .morvela *)'))
        for (const name of classList)
          // What an overlay hangs on gets such a class too, and is no control of the kit.
          if (/^ant-(?!.*-(open|trigger)$)/.test(name)) found.add(name);
    };
    new MutationObserver(look).observe(document, { childList: true, subtree: true });
    return found;
  });
  return () => watch.evaluate(found => [...found]);
};
