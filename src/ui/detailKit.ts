// The look of event, activity and route pages: a view with the style `root`, in it a `DetailBody` that
// begins with the hero and the title, and over the scroll an action bar when the page has one.

export { ActionBar } from './detail/ActionBar'
export { Banner } from './detail/Banner'
export { DetailBody } from './detail/DetailBody'
export { detailStyles } from './detail/detailStyles'
export { DetailSection, FactGrid, InfoRows, TagRow } from './detail/sections'
export { DetailHero, DetailTitle } from './detail/top'
