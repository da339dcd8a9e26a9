/*
 * Works out the money of a service note: the ISS, the withholdings, the net and, when it applies,
 * the IBS/CBS. The tax regime chooses between two ways of finding the ISS rate, and both return
 * the rate along with the problems found instead of throwing. valoresDaNota has to run first,
 * because ibsCbsDaNota takes its result and removes the ISS from the base.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { percentualEmTexto } from '@/data/texto/numeros'
import { mesmaAliquota } from '../fiscal/codigos'
import type { DadosFiscaisDaEmpresa } from '../fiscal/dadosFiscaisDaEmpresa'
import type { ConfigDoIbsCbs, MunicipioFiscal, RegimeDaNota, ServicoFiscal } from '../fiscal/tipos'
import { parteDe } from '../retencoes/contas'
import { aliquotasIbsCbsDoAno, mesDaAliquotaDoIssDoSimples } from '../retencoes/parametrosLegais'
import type { Contrato } from '../tipos'
import { aliquotaDoIssDaNota } from './aliquotas'
import { aviso, bloqueio, osQueHa } from './problemas'
import type { RetencoesDaNota } from './retencoesDaNota'
import type { IbsCbsDaNota, ProblemaDaNota, ValoresDaNota } from './tipos'

interface FatosDaNota {
  competencia: Mes
  brutoCentavos: number
  retencoes: RetencoesDaNota
  regime: RegimeDaNota
  fiscal: DadosFiscaisDaEmpresa
  servico: ServicoFiscal
  municipio: MunicipioFiscal
  contrato?: Contrato | null
}

type Iss = { pct: number | null; problemas: ProblemaDaNota[] }

/**
 * Gives false when the two rates match, so callers pass the result through osQueHa instead of
 * listing it directly.
 */
const retidoDiferente = (retidoPct: number, devidoPct: number, fonte: string) =>
  !mesmaAliquota(retidoPct, devidoPct) &&
  bloqueio(
    `A fatura retém ${percentualEmTexto(retidoPct)} de ISS, mas a alíquota é ${percentualEmTexto(devidoPct)} (${fonte}): a nota sairia com outro líquido.`,
    'Corrija a alíquota em Configuração fiscal, ou a retenção do contrato e a fatura.',
  )

function issDeQuemEDoSimples(
  { retencoes: { iss }, regime, fiscal, competencia }: FatosDaNota,
  baseLegal?: BaseParaCalculo,
): Iss {
  // With nothing withheld the rate stays null and no problem is raised, even if the month's rate
  // has not been filled in.
  if (!iss?.valorCentavos) return { pct: null, problemas: [] }
  const mes = mesDaAliquotaDoIssDoSimples(competencia, baseLegal)?.mes
  const efetiva = fiscal.issDoSimplesPorMes[mes ?? '']
  // The order matters: for MEI any withholding blocks, whatever the rate. After that a registered
  // rate must match the invoice's, and a missing one only warns, because the note can still carry
  // the invoice's rate.
  const conferir = () => {
    if (regime.id === 'mei')
      return bloqueio('A fatura retém ISS, e de MEI não se retém.', 'Tire a retenção do contrato e corrija a fatura.')
    if (efetiva) return retidoDiferente(iss.pct, efetiva, `a efetiva do Simples em ${mesBr(mes)}`)
    return aviso(
      `Falta a alíquota efetiva do ISS no Simples${mes ? ` de ${mesBr(mes)}` : ''}: a nota leva a da fatura, ${percentualEmTexto(iss.pct)}.`,
      'Peça-a ao contador e preencha em Configuração fiscal, no cartão da empresa.',
    )
  }
  return { pct: iss.pct, problemas: osQueHa(conferir()) }
}

function issDoMunicipio({ retencoes: { iss }, servico, municipio, contrato }: FatosDaNota): Iss {
  const { pct, fonte } = aliquotaDoIssDaNota({ municipio, itemLc116: servico.itemLc116, servico, contrato })
  // The rate the invoice withheld wins over the municipality's. A known rate that differs blocks;
  // an unknown one does not, since the note already has a rate to show.
  if (iss?.valorCentavos)
    return { pct: iss.pct, problemas: osQueHa(pct !== null && retidoDiferente(iss.pct, pct, fonte)) }
  const falta = bloqueio(
    `Falta a alíquota do ISS de ${municipio.nome}/${municipio.uf}.`,
    'Preencha em Configuração fiscal → Municípios.',
  )
  // Only null counts as missing: a rate of 0 passes without a problem.
  return { pct, problemas: pct === null ? [falta] : [] }
}

export function valoresDaNota(
  fatos: FatosDaNota,
  baseLegal?: BaseParaCalculo,
): { valores: ValoresDaNota; problemas: ProblemaDaNota[] } {
  const { brutoCentavos, retencoes, regime } = fatos
  const { pct, problemas } = regime.opSimpNac === 1 ? issDoMunicipio(fatos) : issDeQuemEDoSimples(fatos, baseLegal)
  // A withheld ISS is copied from the invoice to the cent and not recalculated, so note and
  // invoice agree. The rate is applied to the gross only when nothing was withheld, and that ISS
  // stays out of the net. For example, a gross of 1,000,000 with 46,500 withheld in total gives a
  // net of 953,500.
  const issRetidoCentavos = retencoes.iss?.valorCentavos ?? 0
  const valores = {
    servicoCentavos: brutoCentavos,
    baseIssCentavos: brutoCentavos,
    issPct: pct,
    issCentavos: issRetidoCentavos || parteDe(brutoCentavos, pct ?? 0),
    issRetido: issRetidoCentavos > 0,
    inssCentavos: retencoes.inss,
    irrfCentavos: retencoes.irrf,
    pisCentavos: retencoes.pis,
    cofinsCentavos: retencoes.cofins,
    csllCentavos: retencoes.csll,
    totalRetidoCentavos: retencoes.total,
    liquidoCentavos: brutoCentavos - retencoes.total,
  }
  return { valores, problemas }
}

/** Quem é do Simples fica fora do ano de teste. */
export const notaLevaIbsCbs = (
  config: ConfigDoIbsCbs,
  daLei: { ano: number; teste: boolean },
  regime: RegimeDaNota,
): boolean => config.ligado && daLei.ano >= 2026 && !(daLei.teste && regime.opSimpNac !== 1)

export function ibsCbsDaNota(
  { competencia, servico, regime }: FatosDaNota,
  valores: ValoresDaNota,
  config: ConfigDoIbsCbs,
  baseLegal?: BaseParaCalculo,
): IbsCbsDaNota | undefined {
  // Only the year matters: '2027-03' looks up 2027.
  const daLei = aliquotasIbsCbsDoAno(Number(competencia.slice(0, 4)), baseLegal)
  if (!notaLevaIbsCbs(config, daLei, regime)) return undefined
  // In a test year the three rates come from the configuration. In other years they come from the
  // law, and cbsPct2027 fills the CBS only in 2027 and only if the law's rate is null; a legal
  // rate of 0 is kept.
  const { cbsPct, ibsUfPct, ibsMunPct } = daLei.teste
    ? config
    : { ...daLei, cbsPct: daLei.cbsPct ?? (daLei.ano === 2027 ? config.cbsPct2027 : null) ?? null }
  // The base is the service minus the ISS, whether or not the ISS was withheld. A null rate yields
  // zero cents.
  const sobre = (pct: number | null) => parteDe(valores.servicoCentavos - valores.issCentavos, pct ?? 0)
  // The service's own code wins over the default, and its first three characters become the CST:
  // '123456' gives '123'. cstPadrao is used only when both codes are empty.
  const cClassTrib = servico.cClassTrib || config.cClassTribPadrao
  return {
    cst: cClassTrib.slice(0, 3) || config.cstPadrao,
    cClassTrib,
    cIndOp: servico.cIndOp || config.cIndOpPadrao,
    cbsPct,
    cbsCentavos: sobre(cbsPct),
    ibsUfPct,
    ibsUfCentavos: sobre(ibsUfPct),
    ibsMunPct,
    ibsMunCentavos: sobre(ibsMunPct),
  }
}
