import type { ComponentType } from 'react';

// A section is one file in `sections/` whose default export draws it; its title is the file's name.
const files = import.meta.glob<ComponentType>('./sections/*.tsx', { eager: true, import: 'default' });

const sections = Object.entries(files).map(([path, Section]) => {
  const id = path.slice('./sections/'.length, -'.tsx'.length);
  return { id, title: id.replaceAll(/\B[A-Z]/g, letter => ` ${letter.toLowerCase()}`), Section };
});

/** Every component of the kit in every look, with the names to write beside it. */
export const Gallery = () => (
  <div className="mx-auto max-w-7xl px-6 lg:flex lg:gap-8">
    <nav aria-label="Sections" className="py-6 lg:sticky lg:top-0 lg:h-screen lg:w-44 lg:shrink-0">
      <h1 className="pb-3 text-lg font-bold">UI kit</h1>
      <ul className="flex flex-wrap gap-x-4 gap-y-1 lg:flex-col">
        {sections.map(({ id, title }) => (
          <li key={id}>
            <a href={`#${id}`} className="text-neutral-600 hover:text-primary-700 hover:underline">
              {title}
            </a>
          </li>
        ))}
      </ul>
    </nav>
    <main className="min-w-0 flex-1 pb-16">
      {sections.map(({ id, title, Section }) => (
        <section key={id} id={id} aria-labelledby={`${id}-title`} className="scroll-mt-4 py-6">
          <h2 id={`${id}-title`} className="border-b border-border-default pb-2 text-xl font-semibold">
            {title}
          </h2>
          <Section />
        </section>
      ))}
    </main>
  </div>
);
