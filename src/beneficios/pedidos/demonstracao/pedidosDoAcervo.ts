/*
 * Reads benefit orders and their base from the in-memory collections of the demonstration.
 * baseDoAcervo runs the searches of the real base over those collections, and pedidosDoAcervo puts
 * back together orders stored as a header plus separate blocks.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { baseComPublicadas } from '@/data/base/fonte'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { buscasDoPedido, montarBaseDoPedido, type RegistrosDoPedido } from '../baseDoPedido'
import { BLOCOS_DE_CONTAS, BLOCOS_DE_LINHAS, type Bloco, type ListasDoPedido, PEDIDOS } from '../blocos'
import { comContas } from '../leitor'
import type { CabecalhoDoPedido, ContasDoPedido } from '../tipos'

export function baseDoAcervo(acervo: Acervo, competencia: Mes, hoje: Dia) {
  // Each search keeps its name as the key, since montarBaseDoPedido looks the lists up by it. The
  // filters run here in memory, through the shared passaNosFiltros.
  const listas = Object.entries(buscasDoPedido(competencia)).map(([nome, { colecao, filtros }]) => [
    nome,
    acervo(colecao).filter(dados => passaNosFiltros(filtros, { id: dados.id, dados: dados as DadosCrus })),
  ])
  return montarBaseDoPedido(Object.fromEntries(listas) as RegistrosDoPedido, hoje, baseComPublicadas([]))
}

/** Os pedidos de exemplo, inteiros, para as partes que vêm depois. */
export function pedidosDoAcervo(acervo: Acervo) {
  // Both block collections are read once and then filtered for each header by pedidoId.
  const contas = acervo<Bloco & ContasDoPedido & { id: string }>(BLOCOS_DE_CONTAS)
  const blocos = acervo<Bloco & ListasDoPedido & { id: string }>(BLOCOS_DE_LINHAS)
  return acervo<CabecalhoDoPedido>(PEDIDOS).map(cabecalho => {
    const dele = ({ pedidoId }: Bloco) => pedidoId === cabecalho.id
    return {
      pedido: comContas(cabecalho, contas.filter(dele)),
      linhas: blocos.filter(dele).flatMap(({ linhas }) => linhas),
    }
  })
}
