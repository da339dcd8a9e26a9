/*
 * Prepares the raw records that the benefit reports read and answers where a person or post
 * belongs. Records lacking a usable id or month are dropped first, so later lookups and month
 * comparisons can rely on both. Post lookups are built once per report and then called for each
 * row, with a month when the row needs the post as it stood then.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { naData } from '@/data/passado/passado'
import { BENEFICIOS } from '../pedidos/estados'
import { SEM_POSTO } from '../pedidos/tipos'
import { registrosDe } from '../transporte/valeTransporte'
import type { BaseDosRelatorios } from './tipos'

const comId = <R extends { id: string }>(lista: readonly R[]) =>
  registrosDe(lista).filter(({ id }) => typeof id === 'string' && id)

const comMes = <R extends { competencia: string }>(lista: readonly R[]) =>
  registrosDe(lista).filter(({ competencia }) => ehMes(competencia))

/**
 * Collections not named here pass through untouched, and planilhas stays absent when it was
 * absent, which the budget report uses to choose its columns.
 */
export const prepararBase = (base: BaseDosRelatorios): BaseDosRelatorios => ({
  ...base,
  pedidos: comMes(comId(base.pedidos)).filter(({ beneficio }) => BENEFICIOS.includes(beneficio)),
  apuracoes: comMes(base.apuracoes),
  funcionarios: comId(base.funcionarios),
  postos: comId(base.postos),
  clientes: comId(base.clientes),
  contratos: comId(base.contratos),
  escalas: registrosDe(base.escalas),
  ...(base.planilhas && { planilhas: registrosDe(base.planilhas) }),
})

/** De um posto, o nome, o cliente e o contrato; com o mês, os de então. */
export function lugaresDe(base: Pick<BaseDosRelatorios, 'postos' | 'clientes' | 'contratos'>) {
  const postos = mapaPorId(base.postos)
  const clientes = mapaPorId(base.clientes)
  const contratos = mapaPorId(base.contratos)
  return (id: string | null | undefined, mes?: Mes, nomeGuardado?: string | null) => {
    const postoId = id || SEM_POSTO
    const guardado = postos.get(postoId)
    // Only the post is taken back to the month; the client and contract it pointed to then are
    // shown with their current name and number.
    const posto = guardado && mes ? naData(guardado, diaDeReferencia(mes)) : guardado
    const clienteId = posto?.clienteId ?? ''
    const contratoId = posto?.contratoId ?? ''
    // The stored name is used only when the post has no name to give.
    return {
      postoId,
      clienteId,
      contratoId,
      postoNome:
        postoId === SEM_POSTO ? 'Sem posto' : (posto?.nome ?? nomeGuardado ?? seNaoVeio('postos', 'Posto removido')),
      clienteNome: clientes.get(clienteId)?.nome ?? 'Sem cliente',
      contratoNome: contratos.get(contratoId)?.numero ?? 'Sem contrato',
    }
  }
}

/** O posto da lotação ativa de cada pessoa; sem ela, o da primeira que tenha um. */
export function postosDasPessoas({ escalas }: Pick<BaseDosRelatorios, 'escalas'>): Map<string, string> {
  const postos = new Map<string, string>()
  // An active assignment overwrites what is there, others only fill a gap: ended A then active B
  // gives B, and active A then ended B keeps A. Among several active ones the last wins.
  for (const { funcionarioId, postoId, status } of escalas)
    if (postoId && (status === 'Ativo' || !postos.has(funcionarioId))) postos.set(funcionarioId, postoId)
  return postos
}
