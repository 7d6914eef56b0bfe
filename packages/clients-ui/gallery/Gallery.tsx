/*
 * Renders the stories as one page, with an index of links and theme buttons above them. The query
 * string picks the first theme and narrows the list, and the index and the sections are both drawn
 * from that narrowed list. `StoriesOfComponent` draws one component's section and knows nothing of
 * the query or the theme, so it can be mounted without the page around it.
 */
import './gallery.css';

import { uiCatalogs, createMessageFormatter } from '@pelora/translations';
import { useEffect, useState } from 'react';

import { Button, TranslationsContext } from '../src';
import { allStories, type ComponentStories } from './stories';

const THEMES = ['dark', 'light', 'system'];

/**
 * A fixed English locale for the stories. It never changes, so `subscribe` has nothing to report
 * and returns an unsubscribe function that does nothing.
 */
const translations = {
  getLocale: () => 'en',
  formatMessage: createMessageFormatter('en', uiCatalogs.en),
  subscribe: () => () => {},
};

/**
 * The `id` is what the links of the index point to.
 */
export function StoriesOfComponent({ component, stories }: ComponentStories) {
  return (
    <section className="gallery-component" id={component}>
      <h2 className="gallery-component__name">{component}</h2>
      {stories.map(({ title, Story }) => (
        <div key={title} className="gallery-component__story">
          <h3 className="gallery-component__title">{title}</h3>
          <div className="gallery-component__stage">
            <TranslationsContext value={translations}>
              <Story />
            </TranslationsContext>
          </div>
        </div>
      ))}
    </section>
  );
}

/** `?theme=light` and `?only=buttons` (a family or a component) narrow down what is shown. */
export function Gallery() {
  const query = new URLSearchParams(location.search);
  const only = query.get('only');
  // The query only gives the starting value. The buttons change the state and leave the address as
  // it is.
  const [theme, setTheme] = useState(query.get('theme') ?? 'dark');
  // The attribute sits on the root element, outside what React renders here, so an effect has to
  // set it.
  useEffect(() => {
    document.documentElement.dataset.theme = theme;
  }, [theme]);
  // The name must match in full: "buttons" shows that family, "button" doesn't. A missing or empty
  // `only` shows everything.
  const shown = allStories.filter(({ family, component }) => !only || [family, component].includes(only));

  return (
    <>
      <nav className="gallery-index">
        <div className="gallery-index__themes">
          {THEMES.map((name) => (
            <Button key={name} size="small" active={name === theme} onClick={() => setTheme(name)}>
              {name}
            </Button>
          ))}
        </div>
        {[...new Set(shown.map(({ family }) => family))].map((family) => (
          <div key={family} className="gallery-index__family">
            <strong>{family}</strong>
            {shown
              .filter((entry) => entry.family === family)
              .map(({ component }) => (
                <a key={component} href={`#${component}`}>
                  {component}
                </a>
              ))}
          </div>
        ))}
      </nav>
      <main className="gallery-components">
        {shown.map((entry) => (
          <StoriesOfComponent key={`${entry.family}/${entry.component}`} {...entry} />
        ))}
      </main>
    </>
  );
}
