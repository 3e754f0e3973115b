/** Some things take several words. Each is read as the one word behind it. */
const PHRASES: [words: RegExp, word: string][] = [
  // A form that no rule knows is one word, so that its number is not lost.
  [/\b(gstr|form|cmp|pmt|drc|inc|pas|dpt|msme|ben|sh) ?-?(\d+[a-z]{0,2})\b/g, '$1-$2'],
  [/\breport(s|ing)? (?=to\b|manager)/g, 'boss '],
  [
    /^((please|pls|kindly) )?(e?mail|whatsapp|message|msg) (to )?(?!id|address|of|ka|ki|for|from)(?=\S+ \S)/g,
    'draft ',
  ],
  [/\b(what|how) (all )?can (you|u|kiru) (do|help)\b|\bwho are (you|u)\b|\bkya kar sakte\b/g, 'help'],
  // Whoever says "show me" does not ask for their own.
  [
    /\b(tell|show|give|get|send|let|help|remind) (it )?(to )?(me|us)\b|\bmujhe (batao|dikhao|bata)\b/g,
    'tell',
  ],
  [/\bhow late\b/g, 'late'],
  [/\bhow (is|are|s)\b|\bhows\b/g, 'status'],
  [/\bhow (do|can|should|to|would) (i|we|you|one)\b/g, 'how'],
  [/\bunder me\b/g, 'boss my'],
  [/\bwho(m)? (should|do|can|shall) i (ask|contact|talk to|speak to|call|chase)\b/g, 'contact'],
  [/\b(should|do|must|have to) i (do|work on|start|finish|look at)\b/g, 'my task'],
  [/\b(for|with|to|on|by) me\b|\b(should|do|must) i have\b|\b(am|have) i\b/g, 'my'],
  [/\b(can|could|may) i (get|see|have|know|find|check)\b|\bi (want|need|would like)( to)?\b/g, 'tell'],
  [/\b(last|due|final|end|aakhri|akhri) (date|day|tarikh)s?\b/g, 'deadline'],
  [/\blate fees?\b/g, 'latefee'],
  [/\bhow (many|much)\b|\b(number|no) of\b/g, 'kitne'],
  [/\bgst(in)? (no|num|number|registration)\b/g, 'gstin'],
  [/\bpan (no|card|number)\b/g, 'pan'],
  [/\b(phone|mobile|contact|cell) (no|num|number)\b/g, 'phone'],
  [/\b(e-mail|mail|email) (id|address)\b|\be-mail\b/g, 'email'],
  [/\buser (id|name)s?\b|\b(log|sign) ?-?in\b/g, 'login'],
  [/\b(high|top|higher) ?-?priority\b/g, 'highpriority'],
  [/\bnot (yet )?(started|begun)\b/g, 'unstarted'],
  [/\bin progress\b/g, 'inprogress'],
  [/\bdraft ready\b/g, 'review'],
  [/\b(nobody|no one|not assigned|without (an? )?assignee)\b/g, 'unassigned'],
  [/\bwork(ing)? (from|at) home\b/g, 'wfh'],
  [/\bcheck(ed)? ?-?in\b/g, 'checkedin'],
  [/\b(looks?|looking) after\b|\btak(es?|ing) care of\b/g, 'handles'],
  [/\bto ?-?do\b/g, 'todo'],
  [/\bincome ?-?tax\b/g, 'incometax'],
  [/\bcan (take|handle|pick|do|help|review|check)\b|\btake (on )?(one |some )?more\b/g, 'free'],
  [/\boutstanding (?=tasks?|works?|jobs?|returns?|filings?|items?)/g, 'pending '],
  [/\bwhat time\b/g, 'hours'],
  [/^((please|pls|can you) )?ask (?=\S+ (\S+ )?(for|to|about)\b)/g, 'draft '],
  [/^(can|could|will|would) (you|u) (please |pls )?(file|submit|pay|make|send|call|do)\b/g, 'change'],
  [/\bfollow ?-?up\b|\bremind (?!me)/g, 'reminder '],
  [/\b(send|bhejo|prepare|make|need) (an? |the )?(e?mail|whatsapp|message|msg|letter)\b/g, 'draft'],
  [/\b(e?mail|whatsapp|message|msg) (to|ke liye) /g, 'draft '],
  [/\bcompany (law|secretar\w{1,10})\b/g, 'mca'],
  [/\bkaha?n? tak\b|\bhow far\b/g, 'status'],
  [/\b(todays|today's|what) (date|day)\b|\baaj kya (date|tarikh|din)\b/g, 'calendarday'],
  [/\bmost (work|tasks|load)\b/g, 'load'],
  [/\b(in|here|around) (today|now)\b/g, 'present today'],
  // What goes on from the question before.
  [/^(and|also|aur|or|only|just|sirf|what about|how about)\b/g, 'backref'],
  [/\b(on|for|of|about|with) (that|this)$|\b(that|this)$/g, 'backref'],
  [/\b(this|that|same|the) (client|task|one|person|company|file|notice|document)\b/g, 'backref $2'],
];

/** Puts one word in the place of each such phrase. Expects lower case. */
export const readPhrases = (text: string) =>
  PHRASES.reduce((read, [words, word]) => read.replaceAll(words, word), text);
