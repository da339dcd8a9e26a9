/*
 * Finds the day a municipality's ISS is due for a given month, with a text that explains it and a
 * flag for dates someone must confirm. The rule comes from the municipal base, either as a table
 * by month or as a fixed day of the following month adjusted to working days. Gaps in the base do
 * not throw: they return a null date marked for confirmation.
 */
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, ehDiaUtil, proximoDiaUtil, ultimoDiaUtilAte } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import { vencimentoPeloDia } from '../contratos/calendarioDeFaturamento'
import { BASE_MUNICIPAL, municipioNaBase } from '../fiscal/baseMunicipal'

export interface VencimentoDoIss {
  data: Dia | null
  aConfirmar: boolean
  norma: string | null
  texto: string
}

export function vencimentoIssDoMes(
  ibge: string,
  competencia: Mes,
  calendario?: CalendarioDeDiasUteis,
  base = BASE_MUNICIPAL,
): VencimentoDoIss {
  const municipio = municipioNaBase(ibge, base)
  const doLugar = municipio ? `de ${municipio.nome}` : `do município ${ibge}`
  const doIss = municipio?.issVencimento
  // An entry not marked as verified is treated like no entry, and an invalid month stops here
  // before it reaches the table or the date arithmetic.
  if (!doIss?.verificado || !ehMes(competencia)) {
    const texto = `a Base Fiscal ainda não tem o calendário do ISS ${doLugar} — dia a confirmar com o contador`
    return { data: null, aConfirmar: true, norma: null, texto }
  }
  const { norma } = doIss
  // Without a third argument, a null date is marked for confirmation and a known one is not.
  const em = (data: Dia | null, texto: string, aConfirmar = !data) => ({ data, aConfirmar, norma, texto })
  if (doIss.regra === 'tabela') {
    // A date from the table is used as it stands, with no working-day adjustment.
    const data = doIss.porCompetencia[competencia]
    if (data) return em(data, `calendário do ISS ${doLugar} (${norma})`)
    return em(
      null,
      `a Base tem o calendário do ISS ${doLugar}, mas não para a competência ${mesBr(competencia)} — dia a confirmar (${norma})`,
    )
  }
  if (!Number.isInteger(doIss.dia) || doIss.dia < 1)
    return em(null, `dia do ISS ${doLugar} ilegível na Base — a confirmar`)
  const dia = vencimentoPeloDia(competencia, doIss.dia)
  const regra = `dia ${doIss.dia} do mês seguinte`
  if (ehDiaUtil(dia, calendario)) return em(dia, `${regra} (${norma})`)
  if (doIss.diaNaoUtil === 'prorroga')
    return em(proximoDiaUtil(dia, calendario), `${regra}, prorrogado para o dia útil seguinte (${norma})`)
  // Serves both remaining cases. If the day falls on a Saturday after a working Friday, both give
  // that Friday, but without a rule in the law the explicit `true` asks for confirmation despite
  // the date.
  const anterior = ultimoDiaUtilAte(dia, calendario)
  if (doIss.diaNaoUtil === 'antecipa') return em(anterior, `${regra}, antecipado para o dia útil anterior (${norma})`)
  return em(
    anterior,
    `${regra} (${norma}); cai em dia não útil e a lei não diz se antecipa ou prorroga — projetado no dia útil anterior, a confirmar com o contador`,
    true,
  )
}
