/**
 * Every page with the parameters that it reads. The router takes no other: a link that leads nowhere, or brings what
 * the page doesn't read, is a type error. Tabs are missing on purpose, see `openTab.ts`.
 */
export const PAGES = {
  '/': [],
  '/about': [],
  '/account-delete': [],
  '/appearance': [],
  '/avatar': [],
  '/chat': ['groupId'],
  '/chat-info': ['groupId'],
  '/collected-info': [],
  '/data-sync': [],
  '/device-asset': [],
  '/discover-search': ['type'],
  '/event-detail': ['eventId', 'invite'],
  '/explore-activity': ['activityId', 'invite'],
  '/explore-approach': ['routeId', 'scope'],
  '/explore-history': [],
  '/explore-result': ['journeyId', 'routeId'],
  '/explore-route': ['routeId'],
  '/explore-share': ['journeyId'],
  '/explore-start': ['routeId'],
  '/explore-trip': [],
  '/level': [],
  '/my-feedback': [],
  '/notification': ['id', 'notification_id'],
  '/notification-settings': [],
  '/notifications': [],
  '/offline-data': [],
  '/policies': [],
  '/preferences': ['onboarding'],
  '/profile-edit': [],
  '/registration-profile': [],
  '/result-event': ['eventId'],
  '/result-stage': ['eventId', 'stageId'],
  '/results-archive': [],
  '/roadbook-mode': ['preview'],
  '/route-contribute': [],
  '/route-contribute-edit': ['id'],
  '/settings': [],
  '/share-card': ['eventId', 'stageId'],
  '/site-submissions': [],
  '/stage-complete': ['distanceM'],
  '/stage-penalties': ['eventId', 'stageId'],
  '/stage-start': [],
  '/stage-tasks': ['tab'],
  '/stories': ['eventId', 'stageId'],
  '/story': ['id'],
  '/story-compose': ['eventId', 'stageId', 'exploreJourneyId'],
  '/story-submit': ['id'],
  '/third-party-sdks': [],
  '/tools/clock': [],
  '/tools/compass': [],
  '/tools/heading': [],
  '/tools/incline': [],
  '/tools/regularity': [],
  '/tools/stopwatch': [],
  '/tools/time-control': [],
  '/tools/tripmaster': [],
  '/tutorial': ['id'],
  '/tutorials': [],
  '/waypoints-list': [],
} as const

/**
 * `as const` on the table keeps each parameter name as a literal type. Without it the names would
 * widen to `string`, and a wrong one would pass.
 */
type Pages = typeof PAGES
export type Page = keyof Pages
/**
 * `/chat` gives `{ groupId?: string }`, and a page with an empty list gives an object without
 * named keys. Each value is optional, so a page has to cope with a link that leaves one out.
 */
export type PageValues<P extends Page> = { [name in Pages[P][number]]?: string }

/**
 * Merges into the router's own declarations, so it holds wherever the program uses `Href`, without
 * an import of this module.
 */
declare module 'expo-router' {
  export namespace ExpoRouter {
    export interface __routes {
      /**
       * The mapped type is indexed with `Page` to get a union with one member per page, which ties
       * each `pathname` to its own `params`. A single object type with `pathname: Page` would let
       * `/chat` take the parameters of `/story`.
       */
      href: Page | { [P in Page]: { pathname: P; params?: PageValues<P> } }[Page]
      hrefInputParams: { [P in Page]: { pathname: P; params?: PageValues<P> } }[Page]
      /**
       * `params` itself is required here, though the values in it stay optional.
       */
      hrefOutputParams: { [P in Page]: { pathname: P; params: PageValues<P> } }[Page]
    }
  }
}
