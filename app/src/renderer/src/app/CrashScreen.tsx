const BUTTON = 'cursor-pointer rounded-lg border border-solid px-4 py-2 text-sm font-medium';

/** Stands in for everything else, the picture of a start included; it needs neither store nor theme nor texts. */
export function CrashScreen({ eventId, resetError }: { eventId?: string; resetError: () => void }) {
  return (
    <main
      role="alert"
      className="fixed inset-0 flex flex-col items-center justify-center gap-3 overflow-auto bg-white p-8 text-center"
    >
      <h1 className="text-xl font-semibold text-neutral-900">Something went wrong</h1>
      <p className="text-base text-neutral-600">
        The screen failed to load. The error has been reported to the Morvela team.
      </p>
      {eventId && <p className="font-mono text-xs text-neutral-400">Reference: {eventId}</p>}
      <div className="mt-2 flex gap-2">
        <button
          type="button"
          className={`${BUTTON} border-primary-600 bg-primary-600 text-white hover:bg-primary-700`}
          onClick={resetError}
        >
          Try again
        </button>
        <button
          type="button"
          className={`${BUTTON} border-neutral-200 bg-white text-neutral-900 hover:bg-neutral-50`}
          onClick={() => window.location.reload()}
        >
          Reload app
        </button>
      </div>
    </main>
  );
}
