import type { ServerResponse } from 'node:http'

// The page of a hotel's Wi-Fi that answers for every server until the guest has signed in.

export const LOGIN_PAGE_PATH = '/wifi-login'

const PAGE = `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><title>月牙泉大酒店 无线网络</title></head>
<body><svg width="24" height="24"><circle cx="12" cy="12" r="9"/></svg>
<h1>欢迎使用酒店无线网络</h1>
<form><label>房间号 <input name="room"></label> <button>登录上网</button></form></body></html>`

export function answerLoginPage(response: ServerResponse, { redirect = false, status = 200 } = {}): void {
  response.setHeader('access-control-allow-origin', '*')
  if (redirect) response.writeHead(302, { location: LOGIN_PAGE_PATH }).end()
  else response.writeHead(status, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' }).end(PAGE)
}
