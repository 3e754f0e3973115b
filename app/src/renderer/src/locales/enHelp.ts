import { addTexts } from './catalogue.ts';

export const enHelp = {
  title: 'Help & Support',
  subtitle: 'Reach the Morvela team and app info',
  copy: 'Copy',
  copied: 'Copied',
  copyValue: 'Copy {{value}}',
  email: {
    title: 'Email support',
    description: 'Write to us about issues, questions or feedback.',
    action: 'Send email',
  },
  phone: {
    title: 'Call support',
    description: 'Talk to the team for anything urgent.',
    action: 'Call now',
  },
  feedback: {
    title: 'Feedback',
    subtitle: 'Share your experience or let us know if something is not working.',
    rateApp: {
      title: 'Rate the Application',
      description: 'Share a one-time rating to help us improve Morvela.',
      action: 'Rate now',
      modalTitle: 'Rate Morvela',
      ratingLabel: 'Your rating',
      starAria: 'Rate {{count}} out of 5 stars',
      ratingRequired: 'Please select a rating from 1 to 5 stars.',
      commentLabel: 'Additional comments (optional)',
      commentPlaceholder: 'Tell us what works well or what we could improve…',
      submit: 'Submit rating',
      cancel: 'Cancel',
      success: 'Thank you for rating Morvela!',
      alreadyRated: 'You have already rated Morvela.',
      yourRatingTitle: 'Your rating',
      yourRatingDescription: 'You rated Morvela {{count}} out of 5. Thank you!',
      thanksForRating: 'Thank you for rating Morvela!',
      ratedOn: 'Rated on {{date}}',
      error: 'Could not submit your rating. Please try again.',
    },
    myIssues: {
      title: 'Your recent reports',
      showingLatest: 'Showing your latest {{count}} reports',
      empty: "You haven't reported any issues yet.",
      resolved: 'Resolved',
      open: 'Open',
      reportedOn: 'Reported {{date}}',
      resolvedOn: 'Resolved {{date}}',
      loadError: 'Could not load your reports.',
      tryAgain: 'Try again',
      detailTitle: 'Issue report',
      descriptionLabel: 'Description',
      screenshotLabel: 'Screenshot',
      screenshotUnavailable: 'Screenshot is unavailable right now.',
      detailError: 'Could not load this report.',
      hasScreenshot: 'Screenshot attached',
      viewDetails: 'View details',
      close: 'Close',
    },
    reportIssue: {
      title: 'Report an Issue',
      description: 'Found a bug or unexpected behaviour? Send a report anytime.',
      action: 'Report issue',
      modalTitle: 'Report an Issue',
      titleLabel: 'Issue title',
      titlePlaceholder: 'Brief summary of the issue',
      descriptionLabel: 'Description',
      descriptionPlaceholder: 'Describe what happened and how to reproduce it…',
      pasteHint: 'Tip: paste a screenshot here to attach it.',
      screenshotLabel: 'Screenshot (optional)',
      submit: 'Submit report',
      cancel: 'Cancel',
      success: 'Issue report submitted. Thank you!',
      validationTitle: 'Please enter a short issue title.',
      validationDescription: 'Please enter a description of the issue.',
      error: 'Could not submit your issue report. Please try again.',
    },
  },
  version: {
    title: 'Morvela Desktop v{{version}}',
    titleNoVersion: 'Morvela Desktop',
    tagline: 'AI-powered CA practice management',
    hint: 'Mention this version when you report an issue.',
  },
  update: {
    check: 'Check for updates',
    checking: 'Checking for updates…',
    available: 'Update available — downloading…',
    downloading: 'Downloading update…',
    notAvailable: "You're on the latest version",
    ready: 'Update ready — restart to apply',
    restart: 'Restart & update',
    error: 'Could not check for updates',
  },
} as const;

declare module './catalogue.ts' {
  interface Texts {
    help: typeof enHelp;
  }
}

export const helpTexts = addTexts('help', enHelp);
