import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { contratoDoPosto } from '@/escalas/lotar/contratoDoPosto'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import { acabaAntes, type EncerramentoDeContrato } from './contratoSituacao'

export interface ContratosEEncerramentos {
  contratos: readonly Contrato[]
  /** De todos os contratos. */
  encerramentos: readonly EncerramentoDeContrato[]
}

type OQueHa = ContratosEEncerramentos & { postos: readonly Posto[] }

/**
 * Os postos em que ninguém trabalha desde `dia`, se o contrato acaba na véspera. O que outro contrato põe entre os seus locais passa a
 * ele, ainda que só comece mais tarde.
 */
export function postosQueFecham(contrato: Contrato, dia: Dia, { contratos, encerramentos, postos }: OQueHa) {
  const encerramentosDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  const seguem = contratos.filter(
    outro => outro.id !== contrato.id && !acabaAntes(outro, encerramentosDe.get(outro.id) ?? [], dia),
  )
  const passam = new Set(seguem.flatMap(({ enderecos = [] }) => enderecos.map(({ postoId }) => postoId)))
  const contratoDe = contratoDoPosto([contrato, ...seguem], () => true)
  return {
    postos: postos.filter(
      posto => !passam.has(posto.id) && abertoNoDia(posto, dia) && contratoDe(posto)?.id === contrato.id,
    ),
    clienteContinua: seguem.some(({ clienteId }) => clienteId === contrato.clienteId),
  }
}

/** Suspenso, o contrato ainda pode ter quem guarde o lugar: só quem o suspende sabe que postos descansam. */
export function avisoDosPostosDoSuspenso(contrato: Contrato, hoje: Dia, oQueHa: OQueHa): string | null {
  const { postos } = postosQueFecham(contrato, hoje, oQueHa)
  if (!postos.length) return null
  const continuam = postos.length > 1 ? `os ${postos.length} postos dele continuam` : `${postos[0]!.nome} continua`
  return `Suspender o contrato não fecha os postos: ${continuam} a pedir gente na Agenda da Escala. Onde ninguém trabalha, marque o posto como Inativo em Postos de Serviço, e como Ativo quando o serviço voltar.`
}
