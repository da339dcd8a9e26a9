/**
 * Pulls out of a server error's text the path it names, and gives back an id only when that path
 * sits straight under the collection.
 */
const SEM_BRANCOS_NEM_ASPAS = /\/documents\/([^\s"'`“”‘’«»]+)/
const DEPOIS_DE_PATH = /path=\/([^\s"'`“”‘’«»,\])]+)/
const ID = /^[\w-]{1,1500}$/

/** O id do documento que o servidor recusou, quando é filho direto desta coleção. */
export function idDoErroDoServidor(erro: unknown, caminhoDaColecao: string): string | null {
  const mensagem = String((erro as { message?: unknown } | null | undefined)?.message ?? '')
  const colecao = caminhoDaColecao.replace(/^\/+|\/+$/g, '')
  const achado = SEM_BRANCOS_NEM_ASPAS.exec(mensagem) ?? DEPOIS_DE_PATH.exec(mensagem)
  if (!colecao || !achado) return null
  const caminho = achado[1]!.replace(/[.,;:)\]]+$/, '')
  if (!caminho.startsWith(`${colecao}/`)) return null
  // For grupos, grupos/a leaves a; grupos/a/b leaves a/b, whose slash ID does not accept.
  const id = caminho.slice(colecao.length + 1)
  return ID.test(id) ? id : null
}
