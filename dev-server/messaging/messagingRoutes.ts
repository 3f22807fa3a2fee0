/*
 * Joins the routes for groups, the chat service, notices and reports into one list.
 */
import { chatServiceRoutes } from './chatServiceRoutes'
import { groupRoutes } from './groupRoutes'
import { noticeRoutes } from './noticeRoutes'
import { reportRoutes } from './reportRoutes'

export const messagingRoutes = [...groupRoutes, ...chatServiceRoutes, ...noticeRoutes, ...reportRoutes]
