/*
 * Defines the situations the day panel offers and decides whether a change to a day may go ahead.
 * errosDoDia runs its checks together instead of stopping at the first, and a falsy entry in the
 * result means no error. Its permission entry comes from permissaoQueFalta, which the panel also
 * uses for a hint.
 */
import { type Dia, ehDiaIso, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { SituacaoLancada } from '@/ponto/tipos'
import { MINIMO_DO_MOTIVO } from '../montarLancamento'

/**
 * satisfies checks the keys against SituacaoLancada but keeps them literal, so SituacaoDoPainel is
 * exactly this list.
 */
export const SITUACOES_DO_PAINEL = {
  falta: 'Falta (desconta o dia)',
  abono: 'Ausência abonada (não desconta)',
  atestado: 'Ausência com atestado (não desconta)',
  presente: 'Presença (trabalhou e não ficou no ponto)',
  folga: 'Folga (não desconta; gasta o banco de horas)',
} satisfies Partial<Record<SituacaoLancada, string>>

export type SituacaoDoPainel = keyof typeof SITUACOES_DO_PAINEL

export type PodeLancar = (situacao: SituacaoDoPainel) => boolean

/** A falta pede as duas permissões: diz-se a primeira que não se tem. */
export function permissaoQueFalta(situacao: SituacaoDoPainel, pode: PodeLancar): string | null {
  if (pode(situacao)) return null
  // 'presente' probes the basic permission: whoever has it but may not record 'falta' lacks the
  // second one, and whoever has neither is told the basic one first.
  return pode('presente') ? 'Lançar falta no ponto' : 'Alterar o ponto'
}

interface PedidoDoDia {
  competencia: Mes
  dia: Dia
  situacao: SituacaoDoPainel
  motivo: string
  mesFechado: boolean
  pode: PodeLancar
  autor: { uid: string; nome: string }
}

/**
 * The day must be an ISO date that begins with the month: for '2025-02', '2025-03-01' fails on the
 * prefix. Spaces around the reason do not count towards its minimum length.
 */
export function errosDoDia({ competencia, dia, situacao, motivo, mesFechado, pode, autor }: PedidoDoDia) {
  const permissao = permissaoQueFalta(situacao, pode)
  return {
    dia:
      (!ehDiaIso(dia) || !dia.startsWith(competencia)) &&
      `Escolha um dia entre ${diaBr(`${competencia}-01`)} e ${diaBr(ultimoDiaDoMes(competencia))}.`,
    mesFechado:
      mesFechado && 'A folha deste mês está fechada: reabra com o motivo, ou lance a diferença no mês seguinte.',
    situacao:
      permissao &&
      `Seu acesso não tem a permissão "${permissao}". O administrador libera em Usuários & Permissões → a pessoa (ou o grupo) → Ações → "${permissao}".`,
    motivo: motivo.trim().length < MINIMO_DO_MOTIVO && 'Escreva o motivo (fica na trilha do dia, no espelho).',
    autor: !(autor.uid && autor.nome) && 'Sem o nome de quem lança, o dia não fica com dono.',
  }
}
