import { type Dia, ehDiaIso, type Mes, mesAnterior, mesesEntre, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado, VariavelDoMes } from '@/escalas/tipos'
import { type FolhaFechada, pessoaReabertaNaFolha } from '../folhaFechada'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import { emAvos } from '../salario/avosDoMes'

/** CLT, art. 393. */
const MESES_DA_MEDIA = 6

/** Os meses de que sai a média de uma licença. */
export const mesesDaMedia = (inicio: Dia): Mes[] =>
  mesesEntre(mesAnterior(inicio.slice(0, 7), MESES_DA_MEDIA), mesAnterior(inicio.slice(0, 7)))

/** O que a pessoa recebeu além do salário em cada um deles que já se pagou. */
export function variaveisPagas(folhas: readonly FolhaFechada[], funcionarioId: string): VariavelDoMes[] {
  const pagas = folhas.filter(folha => !folha.reabertaEm && !pessoaReabertaNaFolha(folha, funcionarioId))
  const porMes = new Map(
    pagas.flatMap(({ competencia, linhas }) =>
      linhas
        .filter(linha => linha.funcionarioId === funcionarioId)
        .map(({ r }) => [competencia, r.avosPagos ? r.adicionalNoturno + r.horaExtra + r.dsrHoraExtra : null] as const),
    ),
  )
  return [...porMes].sort().map(([competencia, centavos]) => ({ competencia, centavos }))
}

/** A licença que se prolongou com outro lançamento continua a ser a que começou no primeiro. */
function licencaDesdeOComeco(periodos: readonly PeriodoZerado[], dia: Dia): PeriodoZerado | undefined {
  const licenca = periodoNaData(periodos, dia)
  if (licenca?.motivo !== 'maternidade') return undefined
  return licencaDesdeOComeco(periodos, somarDias(licenca.inicio, -1)) ?? licenca
}

interface MediaNoMes {
  lancamentos: LancamentoDaConta[]
  /** De quantas folhas saiu, quando são menos do que as devidas. */
  soDe: number | null
}

/** A licença paga também o que a pessoa costumava ganhar além do salário, pelos dias dela no mês. */
export function mediaDaLicenca(
  periodos: readonly PeriodoZerado[],
  { competencia, avos, admissao }: { competencia: Mes; avos: number; admissao?: Dia | null },
): MediaNoMes {
  const noMes = periodos.find(
    ({ motivo, inicio, fim, canceladoEm }) =>
      motivo === 'maternidade' && !canceladoEm && inicio.slice(0, 7) <= competencia && (!fim || fim >= competencia),
  )
  const licenca = avos && noMes && licencaDesdeOComeco(periodos, noMes.inicio)
  if (!licenca) return { lancamentos: [], soDe: null }
  // O que se ganhou num contrato anterior não conta neste.
  const doContrato = (mes: Mes) => !ehDiaIso(admissao) || mes >= admissao.slice(0, 7)
  const variaveis = (licenca.variaveisAntes ?? []).filter(variavel => doContrato(variavel.competencia))
  // A lei conta os meses de trabalho: os que a gravidez já levou em repouso não baixam a média.
  const trabalhados = variaveis.flatMap(({ centavos }) => centavos ?? [])
  const media = Math.round(somaDe(trabalhados, centavos => centavos) / (trabalhados.length || 1))
  const valorCentavos = emAvos(media, avos)
  const lancamento: LancamentoDaConta = {
    id: 'media-da-licenca',
    natureza: 'mediaDaMaternidade',
    valorCentavos,
    descricao: null,
    referencia: null,
  }
  return {
    lancamentos: valorCentavos ? [lancamento] : [],
    soDe: variaveis.length < mesesDaMedia(licenca.inicio).filter(doContrato).length ? variaveis.length : null,
  }
}
