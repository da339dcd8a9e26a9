/*
 * Serves the loaded tables as JSON over GET. The path is matched against the known names, the file
 * is looked up on disk at each request, and its size and modification time become the tag that
 * lets a client reuse its copy.
 */
import { readFile, stat } from 'node:fs/promises'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { enderecoWeb } from '@nuvem/servidor/funcoes/funcao'
import { arquivoDaTabela, NOMES_DAS_TABELAS } from './carregarTabelas'

/** Tabelas públicas, iguais para todos os ambientes: não se pede conta. */
export default enderecoWeb({
  caminho: '/dados/:arquivo',
  metodos: ['GET'],
  async executar(pedido, { ajustes }) {
    const { pathname, searchParams } = new URL(pedido.url)
    // The file name comes from the list, not from the request, so other paths find nothing.
    const nome = NOMES_DAS_TABELAS.find(nome => pathname === `/dados/${nome}.json`)
    const arquivo = nome && ajustes.dados && arquivoDaTabela(ajustes.dados, nome)
    const estado = arquivo && (await stat(arquivo).catch(() => null))
    if (!estado && searchParams.has('seHouver')) return new Response(null, { status: 204 })
    if (!estado) throw new ErroDaNuvem('not-found', 'Esta tabela não foi carregada neste servidor.')
    // 120 bytes modified at 1000 ms give W/"120-1000"; `no-cache` makes the browser ask again
    // before reusing its copy.
    const headers = { etag: `W/"${estado.size}-${estado.mtimeMs}"`, 'cache-control': 'no-cache' }
    if (pedido.headers.get('if-none-match') === headers.etag) return new Response(null, { status: 304, headers })
    return new Response(await readFile(arquivo, 'utf8'), {
      headers: { ...headers, 'content-type': 'application/json; charset=utf-8' },
    })
  },
})
