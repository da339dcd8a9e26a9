/*
 * Reads the closed payrolls as a series of months to find gaps, tell which months were paid in
 * another system and add up a person's FGTS. Months are "yyyy-mm" text, so plain comparison and
 * sorting follow the calendar. The first closed month is the starting point for both the gaps and
 * the other-system test.
 */
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { type PessoaDaFrequencia, pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import type { MesPago } from '@/ponto/frequencia/folhasPagas'
import { type CabecalhoDaFolha, type FolhaFechada, linhaDaPessoa } from '../folhaFechada'

const MAXIMO_DE_MESES = 600

/**
 * Relies on closing ids starting with the month; a change to that prefix would break the functions
 * that look for the first closing.
 */
const mesDoFechamento = ({ id }: { id: string }): Mes => id.slice(0, 7)
const primeiroMesFechado = (fechadas: readonly { id: string }[]): Mes | null =>
  fechadas.map(mesDoFechamento).sort()[0] ?? null

/** Os buracos desde o primeiro fechamento até o mês anterior ao atual. */
export function mesesReabertosOuNuncaFechados(
  fechadas: readonly Pick<CabecalhoDaFolha, 'id' | 'reabertaEm'>[],
  competenciaAtual: Mes,
): { reabertas: Mes[]; nuncaFechadas: Mes[]; desde: Mes | null } {
  // If two closings share a month, the last in the list decides whether it counts as reopened.
  const doMes = new Map(fechadas.map(fechada => [mesDoFechamento(fechada), fechada]))
  const desde = primeiroMesFechado(fechadas)
  // With closings for 2024-01 and 2024-03 and a current month of 2024-04, the range is January to
  // March and February is the one never closed.
  const meses = desde ? mesesEntre(desde, mesAnterior(competenciaAtual), MAXIMO_DE_MESES) : []
  return {
    reabertas: meses.filter(mes => doMes.get(mes)?.reabertaEm),
    nuncaFechadas: meses.filter(mes => !doMes.has(mes)),
    desde,
  }
}

type PessoaQueChegou = FichaComEmpresas & Pick<PessoaDaFrequencia, 'pontoDesde' | 'criadoEm'>

/**
 * Se um mês foi pago à pessoa noutro sistema: os de antes da primeira folha que a empresa fechou aqui e, enquanto ela não fecha
 * nenhuma, os de antes de a pessoa chegar.
 */
export function mesesPagosNoutroSistema(fechados: readonly MesPago[]): (pessoa: PessoaQueChegou, mes: Mes) => boolean {
  // Caches the first closed month per company. The check uses has, not get, because null is a
  // valid answer: no closing yet.
  const primeiros = new Map<string, Mes | null>()
  const primeiroDa = (empresaId = ''): Mes | null => {
    // A closing without a company counts for every company.
    const daEmpresa = () => fechados.filter(mes => !mes.empresaId || mes.empresaId === empresaId)
    if (!primeiros.has(empresaId)) primeiros.set(empresaId, primeiroMesFechado(daEmpresa()))
    return primeiros.get(empresaId)!
  }
  return (pessoa, mes) => mes < (primeiroDa(empresaNoMes(pessoa, mes)) ?? pontoDesdeDaPessoa(pessoa)?.slice(0, 7) ?? '')
}

export function fgtsAcumulado(
  fechadas: readonly Pick<FolhaFechada, 'competencia' | 'reabertaEm' | 'linhas'>[],
  funcionarioId: string,
): { centavos: number; meses: number; daPrimeira: Mes | null; daUltima: Mes | null } {
  // Reopened payrolls are left out, and a person with no line counts as zero and is filtered away.
  // Each deposit is rounded before the sum, so the total is in whole cents.
  const depositos = fechadas
    .filter(({ reabertaEm }) => !reabertaEm)
    .map(fechada => ({ mes: fechada.competencia, fgts: linhaDaPessoa(fechada, funcionarioId)?.r.fgts ?? 0 }))
    .filter(({ fgts }) => Number.isFinite(fgts) && fgts > 0)
  const meses = depositos.map(({ mes }) => mes).sort()
  return {
    centavos: depositos.reduce((soma, { fgts }) => soma + Math.round(fgts), 0),
    meses: meses.length,
    daPrimeira: meses[0] ?? null,
    daUltima: meses.at(-1) ?? null,
  }
}
