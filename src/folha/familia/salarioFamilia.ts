/*
 * Computes the family allowance of a month: one quota for each entitled child, as long as the pay
 * does not exceed the ceiling. Ceiling and quota come from the company's values when both are
 * filled in, and otherwise from the legal table for the month. The refusals are tested in a fixed
 * order and share the shape of a normal result, with zero cents and a reason. A warning about an
 * outdated table goes along in either case.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { tabelaDoMes } from '@/data/base/tabelaDoMes'
import { ehDiaIso, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'

/** Lei de Benefícios da Previdência, arts. 65 e 66: a cota para no mês em que o filho completa esta idade. */
export const IDADE_LIMITE_DO_SALARIO_FAMILIA = 14

export interface FilhoDoSalarioFamilia {
  /** Vazio enquanto é digitado. */
  nascimento: string
  /** Inválido dá cota em qualquer idade. */
  invalido?: boolean
}

export interface FaixaDoSalarioFamilia {
  tetoCentavos: number
  cotaCentavos: number
}

export interface ResultadoDoSalarioFamilia {
  centavos: number
  cotas: number
  cotaUnitariaCentavos: number
  tetoCentavos: number
  temDireito: boolean
  motivo: 'sem-filhos' | 'todos-maiores' | 'acima-do-teto' | null
  explicacao: string
  avisos: string[]
}

/**
 * The starting month goes out with the values because the warning needs the table's year.
 */
export function tabelaDoSalarioFamilia(
  competencia: Mes,
  baseLegal: BaseParaCalculo,
): FaixaDoSalarioFamilia & { vigenteDe: Mes } {
  const { valor, vigenteDe } = tabelaDoMes<{ teto_centavos: number; cota_centavos: number }>(
    'folha.salario_familia',
    competencia,
    baseLegal,
  )
  return { tetoCentavos: valor.teto_centavos, cotaCentavos: valor.cota_centavos, vigenteDe }
}

/** Anos completos no último dia do mês; negativo para quem nasce depois. */
export function idadeNaCompetencia(nascimento: string, competencia: Mes): number | null {
  // Only the first ten characters count, so a time after the date does no harm. A half-typed date
  // such as 2012-0 fails the check below and gives null, not a wrong age.
  const nasceu = String(nascimento ?? '').slice(0, 10)
  if (!ehDiaIso(nasceu) || !ehMes(competencia)) return null
  const fim = ultimoDiaDoMes(competencia)
  const anos = Number(fim.slice(0, 4)) - Number(nasceu.slice(0, 4))
  // Month and day are compared as text. For 2012-03-01 in 2026-02, 02-28 comes before 03-01, so
  // the birthday is still ahead and 14 becomes 13.
  return fim.slice(5) < nasceu.slice(5) ? anos - 1 : anos
}

/**
 * An unknown age gives no quota, nor does a negative one, which means a birth after the month. A
 * child marked invalido is entitled whatever the age, even with no valid date.
 */
export function daCota({ nascimento, invalido }: FilhoDoSalarioFamilia, competencia: Mes): boolean {
  const idade = idadeNaCompetencia(nascimento, competencia)
  return invalido === true || (idade !== null && idade >= 0 && idade < IDADE_LIMITE_DO_SALARIO_FAMILIA)
}

/**
 * Both values must be above zero or neither is used, so a company ceiling is never paired with a
 * quota from the legal table.
 */
const informada = (faixa: FaixaDoSalarioFamilia | null | undefined): FaixaDoSalarioFamilia | null =>
  faixa && faixa.tetoCentavos > 0 && faixa.cotaCentavos > 0
    ? { tetoCentavos: Math.round(faixa.tetoCentavos), cotaCentavos: Math.round(faixa.cotaCentavos) }
    : null

export function avisoDaTabelaDoSalarioFamilia(
  competencia: Mes,
  faixaDaEmpresa: FaixaDoSalarioFamilia | null | undefined,
  baseLegal: BaseParaCalculo,
): string | null {
  if (informada(faixaDaEmpresa)) return null
  const ano = competencia.slice(0, 4)
  const daTabela = tabelaDoSalarioFamilia(competencia, baseLegal).vigenteDe.slice(0, 4)
  // Only the years are compared: a table that took effect in January raises no warning in December
  // of the same year, but does in the following January.
  return ano > daTabela
    ? `O salário-família está usando a tabela de ${daTabela} e a competência é de ${ano}. O teto e a cota mudam por portaria todo janeiro — peça o valor ao contador e preencha em Parâmetros DP. Enquanto isso, a cota sai menor que a devida e a dedução na GPS sai errada.`
    : null
}

export const SEM_FILHOS = 'Sem filhos cadastrados para o salário-família.'

interface MesDaFamilia {
  competencia: Mes
  faixaDaEmpresa?: FaixaDoSalarioFamilia | null
  remuneracaoCentavos: number
  filhos: readonly FilhoDoSalarioFamilia[]
}

export function salarioFamiliaDoMes(
  { competencia, faixaDaEmpresa, remuneracaoCentavos, filhos }: MesDaFamilia,
  baseLegal: BaseParaCalculo,
): ResultadoDoSalarioFamilia {
  const { tetoCentavos, cotaCentavos } = informada(faixaDaEmpresa) ?? tabelaDoSalarioFamilia(competencia, baseLegal)
  const aviso = avisoDaTabelaDoSalarioFamilia(competencia, faixaDaEmpresa, baseLegal)
  const remuneracao = inteiroPositivo(remuneracaoCentavos)
  const cotas = filhos.filter(filho => daCota(filho, competencia)).length
  const comum = { cotaUnitariaCentavos: cotaCentavos, tetoCentavos, avisos: aviso ? [aviso] : [] }
  const sem = (motivo: NonNullable<ResultadoDoSalarioFamilia['motivo']>, explicacao: string) => ({
    ...comum,
    centavos: 0,
    cotas: 0,
    temDireito: false,
    motivo,
    explicacao,
  })
  if (!filhos.length) return sem('sem-filhos', SEM_FILHOS)
  if (!cotas)
    return sem(
      'todos-maiores',
      `Os filhos cadastrados já passaram dos ${IDADE_LIMITE_DO_SALARIO_FAMILIA} anos — a cota parou sozinha, e é assim que tem de ser.`,
    )
  // Pay equal to the ceiling still earns the quota: with a ceiling of 198,038 cents, 198,038
  // passes and 198,039 is refused.
  if (remuneracao > tetoCentavos)
    return sem(
      'acima-do-teto',
      `A remuneração do mês (${formatarCentavos(remuneracao)}) passou do teto de ${formatarCentavos(tetoCentavos)} — não há cota nesta competência. O direito se mede mês a mês, então ele volta num mês em que a remuneração ficar abaixo.`,
    )
  // Quotas are paid whole, without proration by days worked: two children at 6,754 cents give
  // 13,508.
  return {
    ...comum,
    centavos: cotas * cotaCentavos,
    cotas,
    temDireito: true,
    motivo: null,
    explicacao: `${pluralizar(cotas, 'cota', 'cotas')} de ${formatarCentavos(cotaCentavos)} — pago pela empresa e DEDUZIDO da GPS do mesmo mês (Lei 8.213, art. 68).`,
  }
}
