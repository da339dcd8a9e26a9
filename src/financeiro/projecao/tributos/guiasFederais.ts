/*
 * Estimates a company's federal guides from monthly totals of billing and withholding. Separate
 * entry points cover the Simples DAS, the taxes on revenue (PIS and COFINS, or CBS once they end)
 * and the quarterly IRPJ and CSLL of presumed profit. They share `guia`, which assembles the
 * record and caps the withheld amount. Where no rate is found for the DAS or the taxes on revenue,
 * the result is an empty list and a warning, not a guide of zero. Quarters must run in calendar
 * order, because unused limit passes from one to the next.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { numeroDaBase, percentualDoPpm } from '@/data/base/valorDaChave'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoMes } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import { type DiasDosTributos, diaAntecipado } from '@/data/calendario/vencimentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { aliquotasIbsCbsDoAno, semPisCofins, valorNoDia } from '@/faturamento/retencoes/parametrosLegais'
import { avisoDasNaoInformado, primeiraFaixaAnexoIv } from '@/faturamento/tributos/anexoIv'
import { irpjCsllPresumidoDoTrimestre, trimestreDaData } from '@/faturamento/tributos/lucroPresumido'
import { parametrosDosTributos } from '@/faturamento/tributos/parametrosDosTributos'
import type { RetencoesDaCompetencia } from './retencoesPorCompetencia'
import { type GuiaProjetada, NOMES_DOS_TRIBUTOS, type TipoDeTributo } from './tipos'

export interface Apuracao {
  dias: DiasDosTributos
  avisar: (aviso: string) => void
  baseLegal?: BaseParaCalculo
}

type Valores = Pick<GuiaProjetada, 'devidoCentavos' | 'retidoCentavos' | 'vencimento' | 'explicacao'>

/**
 * The id is just the tax type, so guides of the same tax in different months share it and
 * `competencia` tells them apart. The cap has to come after the spread, or `valores` would
 * overwrite it.
 */
const guia = (tipo: TipoDeTributo, competencia: Mes, valores: Valores, periodo = `de ${mesBr(competencia)}`) => ({
  id: tipo,
  tipo,
  competencia,
  descricao: `${NOMES_DOS_TRIBUTOS[tipo]} ${periodo}`,
  ...valores,
  retidoCentavos: Math.min(valores.devidoCentavos, valores.retidoCentavos),
})

/**
 * Amount and text use the same base and rate, so the explanation matches the figure: 10_000_000
 * cents at 3.65% give 365_000.
 */
const sobreOFaturado = ({ baseCentavos }: RetencoesDaCompetencia, pct: number, ressalva = '') => ({
  devidoCentavos: Math.round((baseCentavos * pct) / 100),
  explicacao: `${percentualEmTexto(pct)} sobre ${formatarCentavos(baseCentavos)} faturados${ressalva}.`,
})

export function guiaDoSimples(
  mes: RetencoesDaCompetencia,
  simplesPct: number | undefined,
  apuracao: Apuracao,
): GuiaProjetada[] {
  const { dias, avisar, baseLegal } = apuracao
  const primeira = primeiraFaixaAnexoIv(`${mes.competencia}-01`, baseLegal)
  // 0 counts as not informed, like undefined. The warning goes out even when the first Anexo IV
  // bracket then supplies the rate; with no bracket either, there is no guide.
  if (!simplesPct) avisar(avisoDasNaoInformado(primeira))
  const pct = simplesPct || primeira?.pct
  if (!pct) return []
  const vencimento = diaNoMes(proximaCompetencia(mes.competencia), dias.dasDia, { ...dias, bancario: true })
  // ISS withheld by clients abates the DAS, because the single Simples payment already includes
  // that tax.
  return [
    guia('das', mes.competencia, { ...sobreOFaturado(mes, pct), retidoCentavos: mes.issRetidoCentavos, vencimento }),
  ]
}

const CHAVES = {
  cumulativo: ['federal.pis.cumulativo_pct', 'federal.cofins.cumulativa_pct'],
  naoCumulativo: ['federal.pis.nao_cumulativo_pct', 'federal.cofins.nao_cumulativa_pct'],
}
const SEM_CREDITOS = ', sem descontar os créditos'

/** PIS e COFINS enquanto existem; depois, a CBS. */
export function guiaSobreAReceita(
  mes: RetencoesDaCompetencia,
  cumulativo: boolean,
  apuracao: Apuracao,
): GuiaProjetada[] {
  const { dias, avisar, baseLegal } = apuracao
  const { competencia } = mes
  const vencimento = diaAntecipado(proximaCompetencia(competencia), dias.pisCofinsDia, dias.feriadosExtras)
  if (semPisCofins(`${competencia}-01`)) {
    const ano = Number(competencia.slice(0, 4))
    const { cbsPct } = aliquotasIbsCbsDoAno(ano, baseLegal)
    // Compared with null, so a rate of 0 would still produce a guide. The CBS guide abates nothing
    // withheld.
    if (cbsPct !== null)
      return [guia('cbs', competencia, { ...sobreOFaturado(mes, cbsPct, SEM_CREDITOS), retidoCentavos: 0, vencimento })]
    avisar(`O PIS e a COFINS acabam em 2026, e a alíquota da CBS de ${ano} está a confirmar: a CBS NÃO foi estimada.`)
    return []
  }
  const ppm = CHAVES[cumulativo ? 'cumulativo' : 'naoCumulativo'].reduce(
    (soma, chave) => soma + numeroDaBase(valorNoDia(chave, `${competencia}-01`, baseLegal)),
    0,
  )
  // NaN survives addition, so one unusable rate, PIS or COFINS, spoils the sum and this single
  // check covers both.
  if (Number.isNaN(ppm)) {
    avisar(`A base legal não tem as alíquotas de PIS e COFINS de ${mesBr(competencia)}: eles NÃO foram estimados.`)
    return []
  }
  const devido = sobreOFaturado(mes, percentualDoPpm(ppm), cumulativo ? '' : SEM_CREDITOS)
  return [guia('pis-cofins', competencia, { ...devido, retidoCentavos: mes.pccRetidoCentavos, vencimento })]
}

/**
 * For '2026-02' the quarter is 1, and 1 × 3 padded to two digits gives '2026-03'. The month must
 * be readable, since the quarter found for it is asserted non-null.
 */
export const ultimoMesDoTrimestre = (mes: Mes): Mes =>
  `${mes.slice(0, 4)}-${String(trimestreDaData(mes)!.trimestre * 3).padStart(2, '0')}`

/** O que um trimestre não usa do limite da presunção passa aos seguintes do mesmo ano. */
function guiasDoAno(ano: string, meses: readonly RetencoesDaCompetencia[], { dias, baseLegal }: Apuracao) {
  const { limiteTrimestralLc224 } = parametrosDosTributos(baseLegal)
  // Starts from zero on each call, and a call covers one year, so slack doesn't cross into the
  // next year.
  let folgaAnteriorCentavos = 0
  return ['03', '06', '09', '12'].flatMap((ultimo, i) => {
    const trimestre = `${ano}-${ultimo}`
    const dele = meses.filter(({ competencia }) => ultimoMesDoTrimestre(competencia) === trimestre)
    const somar = (campo: `${'base' | 'irrfRetido' | 'csllRetido'}Centavos`) =>
      dele.reduce((soma, mes) => soma + mes[campo], 0)
    const receitaCentavos = somar('baseCentavos')
    const conta = irpjCsllPresumidoDoTrimestre({ receitaCentavos, trimestre, folgaAnteriorCentavos }, baseLegal)
    // Updated after the quarter's own calculation, which may use slack from earlier quarters but
    // not its own. With a limit of 100, revenue of 70 leaves 30; revenue of 120 in the next
    // quarter leaves 10. Going over stops at zero and isn't carried forward as a debt.
    folgaAnteriorCentavos = Math.max(0, folgaAnteriorCentavos + limiteTrimestralLc224 - receitaCentavos)
    // The exit comes after the update because a quarter without invoices still passes its whole
    // limit on.
    if (!dele.length) return []
    const vencimento = diaAntecipado(proximaCompetencia(trimestre), dias.irpjCsllDia, dias.feriadosExtras)
    const doTrimestre = (tipo: TipoDeTributo, devidoCentavos: number, retidoCentavos: number, memoria: string[]) =>
      guia(
        tipo,
        trimestre,
        { devidoCentavos, retidoCentavos, vencimento, explicacao: `${memoria.join('; ')}.` },
        `do ${i + 1}º trimestre de ${ano}`,
      )
    // Relies on the order of `conta.memoria`: its last line goes to the CSLL, and the ones before
    // it to the IRPJ with its surcharge.
    return [
      doTrimestre(
        'irpj',
        conta.irpjCentavos + conta.adicionalCentavos,
        somar('irrfRetidoCentavos'),
        conta.memoria.slice(0, -1),
      ),
      doTrimestre('csll', conta.csllCentavos, somar('csllRetidoCentavos'), conta.memoria.slice(-1)),
    ]
  })
}

/**
 * Pass the year's other months too, even those outside the wanted period: quarterly revenue and
 * carried slack are built from them. `projetarTributos` filters the resulting guides afterwards.
 */
export const guiasDoLucroPresumido = (meses: readonly RetencoesDaCompetencia[], apuracao: Apuracao): GuiaProjetada[] =>
  [...agruparPor(meses, ({ competencia }) => competencia.slice(0, 4))].flatMap(([ano, doAno]) =>
    guiasDoAno(ano, doAno, apuracao),
  )
