/** Babel: a part of the app that is loaded when it is asked for is a file like all others here. */
module.exports = ({ types: t }) => ({
  visitor: {
    CallExpression(path) {
      if (!t.isImport(path.node.callee)) return
      const file = t.callExpression(t.identifier('require'), path.node.arguments)
      path.replaceWith(t.callExpression(t.memberExpression(t.identifier('Promise'), t.identifier('resolve')), [file]))
    },
  },
})
