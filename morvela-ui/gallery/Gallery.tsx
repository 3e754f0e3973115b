import type { ComponentType } from 'react';

// A section is one file in a folder `sections/` whose default export draws it; its title is the file's name.
type SectionFiles = Record<string, ComponentType>;

const kit = import.meta.glob<ComponentType>('./sections/*.tsx', { eager: true, import: 'default' });

const toSections = (files: SectionFiles) =>
  Object.entries(files).map(([path, Section]) => {
    const id = path.slice('./sections/'.length, -'.tsx'.length);
    return { id, title: id.replaceAll(/\B[A-Z]/g, letter => ` ${letter.toLowerCase()}`), Section };
  });

/**
 * Every component of the kit in every look, with the names to write beside it; after them the widgets that the
 * application makes of them.
 */
export const Gallery = ({ widgets }: { widgets: SectionFiles }) => {
  const groups = [
    { name: 'UI kit', sections: toSections(kit) },
    { name: 'Shared widgets', sections: toSections(widgets) },
  ];
  return (
    <div className="mx-auto max-w-7xl px-6 lg:flex lg:gap-8">
      <nav aria-label="Sections" className="py-6 lg:sticky lg:top-0 lg:h-screen lg:w-44 lg:shrink-0">
        <h1 className="text-lg font-bold">Morvela</h1>
        {groups.map(({ name, sections }) => (
          <div key={name} className="pt-3">
            <div className="pb-1 font-semibold">{name}</div>
            <ul className="flex flex-wrap gap-x-4 gap-y-1 lg:flex-col">
              {sections.map(({ id, title }) => (
                <li key={id}>
                  <a href={`#${id}`} className="text-neutral-600 hover:text-primary-700 hover:underline">
                    {title}
                  </a>
                </li>
              ))}
            </ul>
          </div>
        ))}
      </nav>
      <main className="min-w-0 flex-1 pb-16">
        {groups
          .flatMap(({ sections }) => sections)
          .map(({ id, title, Section }) => (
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
};
