/*
 * Estimates, person by person, the risk premium that closed months left unpaid when a post's risk
 * was registered only later. The closed payrolls of the window are grouped by person, and their
 * months are computed again with the post risk passed in now. What the month's own line already
 * paid or had launched, and what later acertos paid, comes off the result. Only people whose
 * premium in the current month comes at least partly from the post get an entry.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, somarMeses } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import { type RiscoComNome, riscoDoPostoNaCompetencia, riscoEfetivoDaPessoa } from '@/escalas/postos/riscoDoPosto'
import { falaDeAdicionalDeRisco } from '../adicionais/adicionaisDeRisco'
import { type Acerto, type Acertos, acertosPorPessoa } from '../diferencas/acertos'
import type { FolhaFechada } from '../folhaFechada'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import type { ContextoDaFolha } from './contexto'
import { ganhosDoMes } from './ganhos'
import { adicionalDeRiscoLancado, adicionalDeRiscoNaConta } from './resultado'

export interface PessoaComRisco {
  func: Funcionario
  postoRisco: RiscoComNome | null
}

export interface RiscoRetroativo {
  funcionarioId: string
  nome: string
  origem: string
  mensalCentavos: number
  /** Com `outraDiferenca`, há do mesmo mês uma diferença salarial que não diz se é esta. */
  retroativo: { competencia: Mes; estimadoCentavos: number; outraDiferenca?: true }[]
  totalRetroativoCentavos: number
}

const MESES_PARA_TRAS = 12

/**
 * For 2026-06 this gives 2025-06. The start month counts and the current one does not, so the
 * window holds twelve months, 2025-06 to 2026-05.
 */
export const inicioDaEstimativa = (competencia: Mes): Mes =>
  somarMeses(`${competencia}-01`, -MESES_PARA_TRAS).slice(0, 7)

/** O que vem do posto, por extenso; vazio quando os adicionais são todos da ficha. */
export function origemNoPosto({ func, postoRisco }: PessoaComRisco, competencia: Mes): string {
  // The empty string also acts as a signal: the estimate reads it as nothing coming from the post
  // and drops the person.
  if (!postoRisco) return ''
  const dia = diaDeReferencia(competencia)
  const risco = riscoEfetivoDaPessoa(func, riscoDoPostoNaCompetencia(postoRisco, dia), dia)
  const posto = postoRisco.nome ? `do posto ${postoRisco.nome}` : 'do posto'
  return [
    risco.origemPericulosidade === 'posto' && `periculosidade ${posto}`,
    risco.origemInsalubridade === 'posto' && `insalubridade ${risco.insalubridadePct}% ${posto}`,
  ]
    .filter(Boolean)
    .join(' e ')
}

/** O que já se pagou do adicional de um mês, numa folha seguinte ou numa complementar. */
function acertadoDepois(acertos: readonly Acerto[] = []) {
  const pagos = acertos.filter(({ vale, natureza }) => {
    const { lado, efeito } = NATUREZAS_DO_LANCAMENTO[natureza]
    return vale && lado === 'provento' && efeito !== 'liquido'
  })
  // Only entries whose texts speak of the risk premium are subtracted. A diferencaSalarial that
  // does not say so stays out of the sum and only raises the flag, since it may or may not be the
  // same money.
  const doAdicional = pagos.filter(({ textos = [] }) => falaDeAdicionalDeRisco(...textos))
  return {
    centavos: somaDe(doAdicional, ({ valorCentavos }) => valorCentavos),
    outraDiferenca: pagos.some(um => um.natureza === 'diferencaSalarial' && !doAdicional.includes(um)),
  }
}

/** Quanto os meses já pagos deixaram de pagar de um risco que só depois se registrou no posto. */
export function estimativaRetroativaDeRisco(
  pessoas: readonly PessoaComRisco[],
  { competencia: atual, config, baseLegal }: Pick<ContextoDaFolha, 'competencia' | 'config' | 'baseLegal'>,
  fechadas: readonly Pick<FolhaFechada, 'competencia' | 'reabertaEm' | 'linhas'>[],
  acertos: Acertos,
): RiscoRetroativo[] {
  const desde = inicioDaEstimativa(atual)
  const pagas = agruparPor(
    fechadas
      .filter(({ competencia, reabertaEm }) => !reabertaEm && competencia >= desde && competencia < atual)
      .sort((a, b) => a.competencia.localeCompare(b.competencia))
      .flatMap(({ competencia, linhas }) => linhas.map(linha => ({ competencia, ...linha }))),
    ({ funcionarioId }) => funcionarioId,
  )
  const acertosDe = lembrando((mes: Mes) => acertosPorPessoa(acertos, mes))
  return pessoas
    .flatMap(({ func, postoRisco }) => {
      // No lançamentos, vacations or leave are passed in, so avosPagos here depends on admission
      // and exit alone. The days really paid are applied further down.
      const devidoEm = (competencia: Mes, risco = postoRisco) =>
        ganhosDoMes(noContratoDoMes(func, competencia), config, { competencia, postoRisco: risco }, [], baseLegal)
          .campos
      const origem = origemNoPosto({ func, postoRisco }, atual)
      // O de um mês inteiro, ainda que tenha começado no meio deste.
      const deHoje = { ...riscoDoPostoNaCompetencia(postoRisco, diaDeReferencia(atual)), vigenteDe: null }
      const mensalCentavos = origem ? adicionalDeRiscoNaConta(devidoEm(atual, deHoje)) : 0
      if (mensalCentavos <= 0) return []
      const retroativo = (pagas.get(func.id) ?? []).flatMap(({ competencia, postoId, r }) => {
        // A line that names another post is skipped, because this post's risk does not apply to
        // it. A line without postoId is still compared.
        if (postoId && postoId !== postoRisco?.id) return []
        const devido = devidoEm(competencia)
        // Quem passou o mês todo de férias ou afastado não recebeu salário, nem deixou de receber adicional.
        const avos = Math.min(devido.avosPagos, r.avosPagos ?? devido.avosPagos)
        // A premium of R$ 840,00 over 30 avos, in a month whose line paid 20, gives R$ 560,00.
        // With no avos due the result is 0, which also avoids a division by zero.
        const esperado = devido.avosPagos ? Math.round((adicionalDeRiscoNaConta(devido) * avos) / devido.avosPagos) : 0
        const { centavos, outraDiferenca } = acertadoDepois(acertosDe(competencia).get(func.id))
        const estimadoCentavos = esperado - adicionalDeRiscoNaConta(r) - adicionalDeRiscoLancado(r) - centavos
        // A month paid in excess is dropped instead of kept as a negative, so it cannot lower what
        // another month is owed.
        return estimadoCentavos > 0 ? { competencia, estimadoCentavos, ...(outraDiferenca && { outraDiferenca }) } : []
      })
      const totalRetroativoCentavos = somaDe(retroativo, ({ estimadoCentavos }) => estimadoCentavos)
      // Someone with nothing owed from the past still gets an entry, with an empty list and a
      // total of 0.
      return { funcionarioId: func.id, nome: func.nome, origem, mensalCentavos, retroativo, totalRetroativoCentavos }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
