/*
 * Adds up what the paying orders bought for each person and account in a month, and settles which
 * company answers for the difference when several bought the same month. compradoNosPedidos reads
 * the frozen lines of each order through linhasDe and sorts the orders into used, without lines,
 * and not paying. compradoNoutras then takes one of the resulting accounts and weighs it against
 * the orders of the other companies.
 */
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiro } from '@/data/texto/numeros'
import { pedidoPaga, pedidoVivo } from '../pedidos/estados'
import type { LinhasDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { diasComprados, valorComprado } from '../pedidos/valorDaLinha'
import { chaveDaConta, partesDaChave } from './chaveDaConta'
import { contaNoMapa } from './somas'
import type { CompradoDaConta, CompradoNosPedidos } from './tipos'

export interface PedidosDoMes {
  competencia: Mes
  /** Nula, todas. */
  empresaId: string | null
  pedidos: readonly PedidoBeneficio[]
  linhasDe: (pedidoId: string) => LinhasDoPedido | null | undefined
}

const listaOuNulo = <T>(lista: T[]): T[] | null => (Array.isArray(lista) ? lista : null)

/** O que os pedidos que pagam compraram para o mês, sem os acertos que levaram. */
export function compradoNosPedidos({ competencia, empresaId, pedidos, linhasDe }: PedidosDoMes): CompradoNosPedidos {
  const comprado: CompradoNosPedidos = { porPessoa: new Map(), pedidos: [], semLinhas: [], naoPagam: [] }
  for (const pedido of pedidos) {
    if (
      pedido.competencia.slice(0, 7) !== competencia ||
      (empresaId !== null && (pedido.empresaId ?? '') !== empresaId)
    )
      continue
    if (!pedidoPaga(pedido)) {
      // Orders still alive but not paying are reported apart; the ones no longer alive are left
      // out altogether.
      if (pedidoVivo(pedido)) comprado.naoPagam.push(pedido)
      continue
    }
    const congeladas = linhasDe(pedido.id)
    // Frozen lines count only when their version equals the order's linhasVersao. Otherwise the
    // order goes to semLinhas and adds no money, rather than adding figures from another version.
    if (!Array.isArray(congeladas?.linhas) || inteiro(congeladas.versao) !== inteiro(pedido.linhasVersao)) {
      comprado.semLinhas.push(pedido)
      continue
    }
    comprado.pedidos.push(pedido)
    const chave = chaveDaConta(pedido)
    const tabela = listaOuNulo(congeladas.tabela)
    const integracoes = listaOuNulo(congeladas.integracoes)
    for (const linha of congeladas.linhas) {
      if (!linha?.funcionarioId) continue
      // Seeds the account the first time a person and key appear. The daily value, post and ficha
      // thus come from the first line met, while later lines add to centavos, dias and pedidos.
      const primeira = (): CompradoDaConta => ({
        chave,
        ...partesDaChave(chave),
        centavos: 0,
        dias: 0,
        pedidos: [],
        tabela,
        integracoes,
        valorDiaCentavos: inteiro(linha.valorDiaCentavos),
        postoId: linha.postoId || null,
        ficha: linha.ficha ?? null,
      })
      const conta = contaNoMapa(comprado.porPessoa, linha.funcionarioId, chave, primeira)
      conta.centavos += valorComprado(linha)
      conta.dias += diasComprados(linha)
      conta.pedidos.push(pedido.id)
    }
  }
  return comprado
}

export interface CompradoNoutras {
  /** A que comprou mais, e por isso responde pela diferença do mês; nula, se é esta. */
  contaEm: string | null
  centavos: number
}

/** Quem mudou de empresa pode ter o mesmo mês comprado por várias: o que trabalhou é um só, e uma só responde pela diferença. */
export function compradoNoutras(empresaId: string, deOutras: readonly PedidoBeneficio[]) {
  return (funcionarioId: string, { chave, centavos }: CompradoDaConta): CompradoNoutras | null => {
    const compraram = deOutras.filter(pedido => pedido.direito?.[funcionarioId] && chaveDaConta(pedido) === chave)
    const somas = Array.from(
      agruparPor(compraram, outro => outro.empresaId),
      ([id, dela]) => ({
        id,
        nome: dela[0]!.empresaNome,
        centavos: somaDe(dela, ({ direito }) => inteiro(direito![funcionarioId]!.centavos)),
      }),
    )
    const maior = somas.sort((a, b) => b.centavos - a.centavos || (a.id < b.id ? -1 : 1))[0]
    if (!maior) return null
    // The largest purchase answers, and a tie goes to the smaller id, the same rule as in the sort
    // above. With 40000 on both sides, company 'a' answers against 'b', and 'b' running the same
    // test points to 'a'.
    const ehEsta = maior.centavos < centavos || (maior.centavos === centavos && empresaId < maior.id)
    return { contaEm: ehEsta ? null : maior.nome, centavos: somaDe(somas, soma => soma.centavos) }
  }
}
