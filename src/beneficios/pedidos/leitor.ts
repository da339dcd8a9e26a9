/*
 * Rebuilds benefit orders whose accounts and lines are stored in blocks apart from the header. The
 * header, or the index for lines, lists the version expected at each block position, and blocks
 * are accepted only when they match it. Accounts that do not match are read again together with
 * their headers, up to a limit; lines that do not match fail at once.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Ler } from '@/data/leituras/colecoes'
import { BLOCOS_DE_CONTAS, BLOCOS_DE_LINHAS, type Bloco, LINHAS_DOS_PEDIDOS, PEDIDOS } from './blocos'
import type { CabecalhoDoPedido, ContasDoPedido, LinhasDoPedido, PedidoBeneficio } from './tipos'

const TENTATIVAS = 3
const PEDIDOS_POR_BUSCA = 30

const incompleto = () =>
  new ErroDaNuvem('unavailable', 'Não foi possível ler o pedido de benefício inteiro. Abra-o de novo.')

/** Os blocos em ordem; nulo se falta algum ou se é de outra gravação. */
function conferir<B extends Bloco>(blocos: B[], versoes: readonly number[], minimo = versoes.length): B[] | null {
  // `posicao` indexes `versoes`, so a block from another save, or one past the end of the list,
  // rejects the whole set. The count is checked separately because `every` also passes on an empty
  // list.
  const certos = blocos.length >= minimo && blocos.every(({ posicao, versao }) => versoes[posicao] === versao)
  return certos ? blocos.sort((a, b) => a.posicao - b.posicao) : null
}

/**
 * The order of the spreads matters: defaults first, then the header, then the blocks. An order
 * without blocks keeps the maps in its header, while one with blocks has them replaced by the
 * merged ones.
 */
export const comContas = (cabecalho: CabecalhoDoPedido, blocos: readonly ContasDoPedido[]): PedidoBeneficio => ({
  calculados: {},
  integral: {},
  acertos: [],
  ...cabecalho,
  ...(blocos.length > 0 && {
    calculados: Object.assign({}, ...blocos.map(({ calculados }) => calculados)),
    integral: Object.assign({}, ...blocos.map(({ integral }) => integral)),
    acertos: blocos.flatMap(({ acertos }) => acertos).sort((a, b) => (a.funcionarioId < b.funcionarioId ? -1 : 1)),
  }),
  ...(blocos.some(({ direito }) => direito) && { direito: Object.assign({}, ...blocos.map(({ direito }) => direito)) }),
})

/** O único caminho até um pedido inteiro, na página e no servidor. Com `funcionarioId`, só vem o bloco da pessoa. */
export function leitorDePedidos(ler: Ler) {
  const daPessoa = (id?: string): Filtro[] => (id ? [['pessoasIds', 'array-contains', id]] : [])

  async function juntar(cabecalhos: readonly CabecalhoDoPedido[], funcionarioId?: string) {
    // Orders without blocks need no search; they go straight to `comContas` below.
    const ids = cabecalhos.flatMap(({ id, blocos }) => (blocos?.length ? id : []))
    // One search for each group of ids: 65 orders give three, with 30, 30 and 5 ids.
    const buscas = Array.from({ length: Math.ceil(ids.length / PEDIDOS_POR_BUSCA) }, (_, i) =>
      ler(
        BLOCOS_DE_CONTAS,
        ['pedidoId', 'in', ids.slice(i * PEDIDOS_POR_BUSCA, (i + 1) * PEDIDOS_POR_BUSCA)],
        ...daPessoa(funcionarioId),
      ),
    )
    const lidos = (await Promise.all(buscas)).flat()
    const pedidos: PedidoBeneficio[] = []
    for (const cabecalho of cabecalhos) {
      const { id, blocos: versoes = [], pessoasIds } = cabecalho
      // Filtered by person, a full set of blocks cannot be expected: at least one is required if
      // the header lists the person, otherwise none. Without the filter every block must be there.
      const minimo = funcionarioId && versoes.length ? Number(pessoasIds.includes(funcionarioId)) : versoes.length
      const dele = lidos.filter(({ pedidoId }) => pedidoId === id)
      const blocos = conferir(dele, versoes, minimo)
      // One incomplete order discards the whole batch, so that `pedidos` reads the headers again
      // too.
      if (!blocos) return null
      pedidos.push(comContas(cabecalho, blocos))
    }
    return pedidos
  }

  async function pedidos(filtros: Filtro[], funcionarioId?: string): Promise<PedidoBeneficio[]> {
    // Alguém pode regravar entre a leitura do cabeçalho e a dos blocos.
    for (let tentativa = 0; tentativa < TENTATIVAS; tentativa++) {
      // Read again on each attempt: blocks from a newer save would never match the versions in an
      // old header.
      const cabecalhos = await ler(PEDIDOS, ...filtros, ...daPessoa(funcionarioId))
      const inteiros = await juntar(cabecalhos, funcionarioId)
      if (inteiros) return inteiros
    }
    throw incompleto()
  }

  /** Nulas no pedido que nunca foi congelado. */
  async function linhas(
    { id, linhasVersao }: Pick<CabecalhoDoPedido, 'id' | 'linhasVersao'>,
    funcionarioId?: string,
  ): Promise<LinhasDoPedido | null> {
    if (!linhasVersao) return null
    const [[indice], lidos] = await Promise.all([
      ler(LINHAS_DOS_PEDIDOS, [CAMPO_ID, '==', id]),
      ler(BLOCOS_DE_LINHAS, ['pedidoId', '==', id], ...daPessoa(funcionarioId)),
    ])
    // For one person zero blocks are accepted, as the index does not say whether they have a line;
    // `undefined` falls back to requiring all. The index itself must carry the version the
    // caller's header asked for.
    const blocos = indice?.versao === linhasVersao && conferir(lidos, indice.blocos, funcionarioId ? 0 : undefined)
    if (!indice || !blocos) throw incompleto()
    return {
      pedidoId: id,
      versao: linhasVersao,
      blocos: indice.blocos,
      tabela: indice.tabela,
      integracoes: indice.integracoes,
      linhas: blocos.flatMap(bloco => bloco.linhas),
      foraDoPedido: blocos.flatMap(bloco => bloco.foraDoPedido),
    }
  }

  const pedido = async (id: string): Promise<PedidoBeneficio | null> =>
    (await pedidos([[CAMPO_ID, '==', id]]))[0] ?? null

  return { pedidos, pedido, linhas }
}
