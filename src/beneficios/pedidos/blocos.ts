/*
 * Splits an order into a header, blocks of accounts and blocks of lines, and works out which
 * documents to write or delete to move from one state to the next. `linhasVersao` is the gate: if
 * it did not change, the header alone is written. The header of the order and that of its lines
 * keep a version for each block position, which is how an unchanged block is recognised and
 * skipped.
 */
import { fatiar } from '@/data/empresa/fatiar'
import type { CabecalhoDoPedido, ContasDoPedido, LinhasDoPedido, PedidoBeneficio } from './tipos'

export const PEDIDOS = 'beneficios_pedidos'
export const LINHAS_DOS_PEDIDOS = 'beneficios_pedidos_linhas'
export const BLOCOS_DE_LINHAS = 'beneficios_pedidos_blocos'
export const BLOCOS_DE_CONTAS = 'beneficios_pedidos_contas'

/**
 * With 301 people, the lines take blocks of 150, 150 and 1, while the accounts fit in one.
 */
const LINHAS_POR_BLOCO = 150
const CONTAS_POR_BLOCO = 1_000

/** Um pedido de milhares de pessoas não cabe num registro: o que é de cada uma vai em blocos. */
export interface Bloco {
  pedidoId: string
  empresaId: string
  posicao: number
  /** A versão das linhas em que ele mudou pela última vez. */
  versao: number
  pessoasIds: string[]
}

export type ListasDoPedido = Pick<LinhasDoPedido, 'linhas' | 'foraDoPedido'>

export interface PedidoComLinhas {
  pedido: PedidoBeneficio
  /** Nulas no rascunho, e para quem não as leu. */
  linhas?: LinhasDoPedido | null
}

/**
 * An order whose lines have no version yet yields no blocks at all.
 */
function contasEmBlocos({ pessoasIds: todas, linhasVersao, calculados, integral, direito, acertos }: PedidoBeneficio) {
  return fatiar(linhasVersao ? todas : [], CONTAS_POR_BLOCO).map(pessoasIds => {
    const delas = new Set(pessoasIds)
    // A person missing from the map stays missing, instead of gaining an undefined entry.
    const so = <T>(mapa: Record<string, T>) =>
      Object.fromEntries(pessoasIds.flatMap(id => (id in mapa ? [[id, mapa[id]!]] : [])))
    return {
      pessoasIds,
      calculados: so(calculados),
      integral: so(integral),
      ...(direito && { direito: so(direito) }),
      acertos: acertos.filter(({ funcionarioId }) => delas.has(funcionarioId)),
    } satisfies ContasDoPedido & Pick<Bloco, 'pessoasIds'>
  })
}

const idsDe = (pessoas: readonly { funcionarioId: string }[]) => pessoas.map(({ funcionarioId }) => funcionarioId)

/**
 * Lines and people left out never share a block, but both lists are present in each, one of them
 * empty, so readers can join blocks without checking the kind.
 */
const linhasEmBlocos = ({ linhas, foraDoPedido }: ListasDoPedido) => [
  ...fatiar(linhas, LINHAS_POR_BLOCO).map(linhas => ({ pessoasIds: idsDe(linhas), linhas, foraDoPedido: [] })),
  ...fatiar(foraDoPedido, LINHAS_POR_BLOCO).map(fora => ({ pessoasIds: idsDe(fora), linhas: [], foraDoPedido: fora })),
]

/** Com `dados` nulos, o registro se apaga. */
export interface DocumentoDoPedido {
  colecao: string
  id: string
  dados: object | null
}

/** O que gravar, inteiro e no mesmo commit, para ir de `antes` a `depois`: o bloco que não mudou fica como está. */
export function documentosDoPedido(depois: PedidoComLinhas, antes?: PedidoComLinhas): DocumentoDoPedido[] {
  // These four go to the account blocks and must stay out of the header, which would otherwise
  // grow with the number of people.
  const { id: pedidoId, calculados: _c, integral: _i, direito: _d, acertos: _a, ...cabecalho } = depois.pedido
  const { empresaId, linhasVersao: versao } = cabecalho
  const documentos: DocumentoDoPedido[] = []

  // Returns the version of each block by position. With old versions [3, 3, 4], two new blocks and
  // version 5, a change in the first deletes position 2, writes position 0 and returns [5, 3].
  function guardar(colecao: string, novos: object[], antigos: object[], versoes: readonly number[] = []): number[] {
    // Padding keeps ids in position order when sorted as text, up to 9999.
    const id = (posicao: number) => `${pedidoId}_${String(posicao).padStart(4, '0')}`
    for (let sobra = novos.length; sobra < versoes.length; sobra++)
      documentos.push({ colecao, id: id(sobra), dados: null })
    return novos.map((bloco, posicao) => {
      const guardada = versoes[posicao]
      // The comparison is textual, so a different key order counts as a change; the cost is one
      // extra write, not a wrong result.
      if (guardada && JSON.stringify(bloco) === JSON.stringify(antigos[posicao])) return guardada
      documentos.push({ colecao, id: id(posicao), dados: { pedidoId, empresaId, posicao, versao, ...bloco } })
      return versao
    })
  }

  // Whoever changes lines or accounts must also change `linhasVersao`, or the blocks are not
  // written.
  if (antes?.pedido.linhasVersao !== versao) {
    const contasDeAntes = antes ? contasEmBlocos(antes.pedido) : []
    cabecalho.blocos = guardar(BLOCOS_DE_CONTAS, contasEmBlocos(depois.pedido), contasDeAntes, antes?.pedido.blocos)
    if (depois.linhas) {
      const { linhas: _l, foraDoPedido: _f, ...resto } = depois.linhas
      // Without the earlier lines there is nothing to compare, so all the new blocks are written.
      const deAntes = antes?.linhas ? linhasEmBlocos(antes.linhas) : []
      const blocos = guardar(BLOCOS_DE_LINHAS, linhasEmBlocos(depois.linhas), deAntes, antes?.linhas?.blocos)
      documentos.push({ colecao: LINHAS_DOS_PEDIDOS, id: pedidoId, dados: { ...resto, empresaId, blocos } })
    }
  }
  const dados = cabecalho satisfies Omit<CabecalhoDoPedido, 'id'>
  return [{ colecao: PEDIDOS, id: pedidoId, dados }, ...documentos]
}
