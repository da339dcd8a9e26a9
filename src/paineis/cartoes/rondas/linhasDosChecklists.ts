/*
 * Builds the list of today's checklists that still need someone, with overdue corrections in the
 * middle, plus the totals for the day. Checklists and corrections are filtered and sorted
 * separately, then joined as expired checklists, overdue corrections and the remaining checklists.
 */
import { lerAcao, situacaoDaAcao } from '@/campo/checklists/acoes'
import type { ExecucaoChecklist, ModeloChecklist } from '@/campo/checklists/checklistMotor'
import {
  horaLimiteDe,
  type ItemDaRotina,
  ROTULOS_DA_ROTINA,
  rotinaDosChecklists,
  type SituacaoDaRotina,
} from '@/campo/checklists/rotinaDosChecklists'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { RegistroDaOperacao } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'

export interface LinhaDoChecklist {
  id: string
  tom: TomDoGrafico
  nome: string
  texto: string
}

/**
 * Does two jobs: it gives the tone and, through the order of its keys, the sequence on screen. A
 * situation absent from it is not listed, so adding or moving a key changes what people see.
 */
const TOM_DA_SITUACAO: Partial<Record<SituacaoDaRotina, TomDoGrafico>> = {
  vencido: 'ruim',
  pendente: 'neutro',
  'com-atraso': 'atencao',
}
/** O que se lista, nesta ordem: o que foi feito a tempo não pede nada a ninguém. */
const LISTADAS = Object.keys(TOM_DA_SITUACAO)
/**
 * "com-atraso" counts as done and is also listed, so the done total and the listed lines can
 * overlap.
 */
const FEITAS: readonly SituacaoDaRotina[] = ['feito', 'no-prazo', 'com-atraso']

/**
 * A pending checklist without a limit hour falls through to its general label.
 */
function textoDoItem({ situacao }: ItemDaRotina, limite: string): string {
  if (situacao === 'vencido') return `passou da hora (${limite})`
  if (situacao === 'pendente' && limite) return `a fazer até ${limite}`
  return ROTULOS_DA_ROTINA[situacao].toLowerCase()
}

interface OsChecklists {
  modelos: readonly ModeloChecklist[]
  execucoes: readonly ExecucaoChecklist[]
  /** As que ninguém resolveu. */
  acoes: readonly unknown[]
  hoje: Dia
  agora: number
  naEmpresa: (registro: RegistroDaOperacao) => boolean
}

/** O que falta dos checklists de hoje, com as correções atrasadas logo depois do que passou da hora. */
export function linhasDosChecklists({ modelos, execucoes, acoes, hoje, agora, naEmpresa }: OsChecklists) {
  // Models without items or meant for visits are left out before the totals, so they do not count
  // as expected either.
  const deRotina = modelos.filter(modelo => modelo.itens?.length && !modelo.paraVisita && naEmpresa(modelo))
  const modeloDe = mapaPorId(deRotina)
  const itens =
    rotinaDosChecklists(deRotina, execucoes, [hoje], new Date(agora).toISOString()).dias.find(
      ({ data }) => data === hoje,
    )?.itens ?? []
  // The filter guarantees a tone for each remaining situation, and the items come from the same
  // models as modeloDe; the two non-null assertions below rest on that.
  const dosItens = itens
    .filter(({ situacao }) => LISTADAS.includes(situacao))
    .sort((a, b) => LISTADAS.indexOf(a.situacao) - LISTADAS.indexOf(b.situacao) || compararTexto(a.nome, b.nome))
    .map(
      (item): LinhaDoChecklist => ({
        id: `chk-${item.modeloId}`,
        tom: TOM_DA_SITUACAO[item.situacao]!,
        nome: item.nome,
        texto: textoDoItem(item, horaLimiteDe(modeloDe.get(item.modeloId)!)),
      }),
    )
  // Oldest deadline first. The deadlines are compared as text, which follows the calendar for
  // dates written like 2026-03-09.
  const correcoes = acoes
    .map(acao => lerAcao(acao))
    .filter(acao => situacaoDaAcao(acao, hoje) === 'atrasada' && naEmpresa(acao))
    .sort((a, b) => compararTexto(a.prazo, b.prazo))
    .map(
      ({ id, itemNome, postoNome, checklistNome, prazo }): LinhaDoChecklist => ({
        id: `acao-${id}`,
        tom: 'ruim',
        nome: `Correção atrasada: ${itemNome}`,
        texto: `${postoNome || checklistNome} · prazo era ${diaBr(prazo)}`,
      }),
    )
  // Only "vencido" maps to "ruim", so the tone is enough to split the sorted list and fit the
  // corrections in between.
  const vencidos = dosItens.filter(({ tom }) => tom === 'ruim')
  // The totals use itens, before the listing filter, so checklists done on time still count.
  return {
    linhas: [...vencidos, ...correcoes, ...dosItens.filter(({ tom }) => tom !== 'ruim')],
    previstos: itens.length,
    feitos: itens.filter(({ situacao }) => FEITAS.includes(situacao)).length,
    correcoesAtrasadas: correcoes.length,
  }
}
