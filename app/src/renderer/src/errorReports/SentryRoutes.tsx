import { useEffect } from 'react';
import {
  createRoutesFromChildren,
  matchRoutes,
  NavigationType,
  Routes,
  type RoutesProps,
  useLocation,
  useNavigationType,
} from 'react-router';
import { SENTRY_ENABLED, traceRoute } from './rendererSentry.ts';

/** The pattern of the route that matches, such as `/clients/:id`. */
const matchedPattern = (children: RoutesProps['children'], pathname: string) =>
  matchRoutes(createRoutesFromChildren(children), pathname)
    ?.map(({ route }) => route.path)
    .filter(Boolean)
    .join('/') || pathname;

function TracedRoutes({ children }: RoutesProps) {
  const { pathname } = useLocation();
  const isRedirect = useNavigationType() === NavigationType.Replace;
  const pattern = matchedPattern(children, pathname);
  useEffect(() => traceRoute({ pattern, pathname, isRedirect }), [pattern, pathname, isRedirect]);
  return <Routes>{children}</Routes>;
}

/** The application's route table. Traces are named after its patterns. */
export const SentryRoutes = SENTRY_ENABLED ? TracedRoutes : Routes;
