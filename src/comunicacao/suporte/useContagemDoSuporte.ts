/*
 * Reduces a live query over support requests to its length. On the "tarvo" side, someone without
 * platform-wide reach counts only the requests of the given company.
 */
import { onde } from '@nuvem/cliente/banco'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { consultaDosPedidos, daEmpresa, doAutor } from './consultas'
import { ESPERAM_A_PLATAFORMA } from './situacoes'
import type { LadoDoSuporte, PedidoDeSuporte } from './tipos'
import { useConsultaAoVivo } from './useConsultaAoVivo'

/** Para o cliente, os pedidos dele com resposta por ler; para a plataforma, os que esperam resposta. */
export function useContagemDoSuporte(lado: LadoDoSuporte | null | undefined, orgId: string, uid: string): number {
  const { ator } = useAuth()
  const deTodos = !!ator && cuidaDaPlataforma(ator)
  // Has to carry all that the query depends on, deTodos included, since the query is rebuilt only
  // when this text changes. Without a side, orgId or uid it is falsy, and no query is built.
  const chave = lado && orgId && uid && `${lado}|${orgId}|${uid}|${deTodos}`
  const { dados } = useConsultaAoVivo<PedidoDeSuporte>(chave || '', () =>
    lado === 'tarvo'
      ? consultaDosPedidos(...(deTodos ? [] : [daEmpresa(orgId)]), onde('situacao', 'in', [...ESPERAM_A_PLATAFORMA]))
      : consultaDosPedidos(daEmpresa(orgId), doAutor(uid), onde('naoLidoPeloCliente', '==', true)),
  )
  return dados.length
}
