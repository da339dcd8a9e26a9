import type { Mes } from '@/data/calendario/dias'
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
      if (pedidoVivo(pedido)) comprado.naoPagam.push(pedido)
      continue
    }
    const congeladas = linhasDe(pedido.id)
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
