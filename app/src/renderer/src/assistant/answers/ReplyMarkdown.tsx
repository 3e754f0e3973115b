import type { Element, ElementContent, Root } from 'hast';
import { memo } from 'react';
import Markdown, { type Components } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { toOutsideAddress } from '../../browser/toOutsideAddress.ts';

const pictureLink = ({ properties: { src, alt } }: Element, isInLink: boolean): ElementContent => {
  const text = { type: 'text' as const, value: String(alt || src) };
  return isInLink ? text : { type: 'element', tagName: 'a', properties: { href: src }, children: [text] };
};

/** Showing a picture would fetch it from wherever the answer says: its link stands there instead. */
const linkPictures = () => {
  const replaceIn = (parent: Root | Element, isInLink: boolean) => {
    parent.children = parent.children.map(child => {
      if (child.type !== 'element') return child;
      if (child.tagName === 'img') return pictureLink(child, isInLink);
      replaceIn(child, isInLink || child.tagName === 'a');
      return child;
    }) as typeof parent.children;
  };
  return (tree: Root) => replaceIn(tree, false);
};

const MARKDOWN_COMPONENTS: Components = {
  a: ({ node: _node, href, children }) =>
    href ? (
      <a
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        className="font-medium text-primary-700 underline underline-offset-2"
      >
        {children}
      </a>
    ) : (
      <span>{children}</span>
    ),
  input: ({ node: _node, ...props }) => <input {...props} aria-label={props.checked ? 'Done' : 'To do'} />,
  table: ({ node: _node, ...props }) => (
    <div className="my-2 overflow-x-auto rounded-lg border">
      <table {...props} className="w-full text-left text-sm whitespace-nowrap" />
    </div>
  ),
  thead: ({ node: _node, ...props }) => <thead {...props} className="bg-primary-50 text-neutral-700" />,
  tr: ({ node: _node, ...props }) => (
    <tr {...props} className="[tbody_&]:border-t [tbody_&]:hover:bg-neutral-50" />
  ),
  th: ({ node: _node, ...props }) => <th {...props} className="px-3 py-2 font-semibold" />,
  td: ({ node: _node, ...props }) => <td {...props} className="px-3 py-2" />,
};

const LOOK = [
  'text-[13px] leading-5 wrap-anywhere text-neutral-900 [&>:first-child]:mt-0 [&>:last-child]:mb-0',
  '[&_:is(p,ul,ol,pre,blockquote)]:my-2 [&_li]:my-0.5 [&_li_:is(p,ul,ol)]:my-0.5',
  '[&_ul]:list-disc [&_ul]:pl-5 [&_ol]:list-decimal [&_ol]:pl-5',
  '[&_.contains-task-list]:list-none [&_.contains-task-list]:pl-0',
  '[&_:is(h1,h2,h3,h4,h5,h6)]:mt-4 [&_:is(h1,h2,h3,h4,h5,h6)]:mb-1.5 [&_:is(h1,h2,h3,h4,h5,h6)]:font-semibold',
  '[&_:is(h1,h2)]:text-[15px]',
  '[&_blockquote]:border-l-2 [&_blockquote]:pl-3 [&_blockquote]:text-neutral-600',
  '[&_code]:rounded [&_code]:bg-neutral-50 [&_code]:px-1 [&_code]:text-sm',
  '[&_pre]:overflow-x-auto [&_pre]:rounded-lg [&_pre]:bg-neutral-50 [&_pre]:p-3',
  '[&_hr]:my-3',
].join(' ');

const MarkdownSection = memo(({ content }: { content: string }) => (
  <Markdown
    remarkPlugins={[remarkGfm]}
    rehypePlugins={[linkPictures]}
    urlTransform={toOutsideAddress}
    components={MARKDOWN_COMPONENTS}
  >
    {content}
  </Markdown>
));

/** Code may hold what looks like a heading, and the target of a link may stand in another section. */
const IS_ONE_PIECE = /^[ \t]*(?:```|~~~|\[[^\]\r\n]+\]:)/m;
const BEFORE_HEADING = /\n(?=#{1,6} )/;

/**
 * What the assistant writes. Nothing in it can run, and showing it fetches nothing. A long answer grows piece by
 * piece: only the section that is being written is read again.
 */
export const ReplyMarkdown = ({ content }: { content: string }) => {
  const sections = IS_ONE_PIECE.test(content) ? [content] : content.split(BEFORE_HEADING);
  return (
    <div className={LOOK}>
      {sections.map((section, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- sections are only ever added
        <MarkdownSection key={index} content={section} />
      ))}
    </div>
  );
};
