/*
 * Turns a calculated severance settlement and the dismissal data into one fixed record, or null
 * when they cannot support one. The calculated lines are first filtered and normalised one by one,
 * then the reason, dates and totals are checked, and at last the options given at confirmation are
 * merged over the dismissal data. Totals are copied from the calculation, not added up again from
 * the lines. Nothing is saved here; the caller supplies the freezing time and receives the object.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'

export interface VerbaDoTermo {
  id: string
  rotulo: string
  centavos: number
  tipo: 'provento' | 'desconto'
  /** Quanto da verba já estava provisionado. */
  provisionadoCentavos?: number
}

interface Totais {
  proventosCentavos: number
  descontosCentavos: number
  liquidoCentavos: number
}

export interface DadosDoDesligamento {
  desligamento?: string | null
  motivo?: string | null
  avisoTrabalhado?: boolean | null
  avisoDispensado?: boolean | null
  dataDoAviso?: string | null
  percAliment?: number
  vrAlimCentavos?: number
}

export interface OpcoesDoTermo {
  dataDoAviso?: string | null
  pensAlim?: string | null
  percAliment?: number | null
  vrAlimCentavos?: number | null
  pagamentoEm?: string | null
}

/** O acerto como foi confirmado: é dele, e não de uma conta nova, que sai o S-2299. */
export interface TermoDeRescisao<Dados = DadosDoDesligamento> extends Totais, Required<OpcoesDoTermo> {
  tipo: 'termo_de_rescisao'
  motivo: string
  dataDesligamento: Dia
  avisoTrabalhado: boolean
  avisoDispensado: boolean
  dataProjetada: Dia | null
  verbas: VerbaDoTermo[]
  /**
   * A copy of the dismissal data the settlement was confirmed with, kept whole beside the fields
   * derived from it.
   */
  calculo: Dados
  congeladoEm: string
}

/**
 * Fields are unknown because the calculation is not trusted to have the right shape; verbaDoTermo
 * checks or converts them at run time.
 */
interface VerbaCalculada {
  id?: unknown
  rotulo?: unknown
  centavos?: unknown
  tipo?: unknown
  provisionadoCentavos?: unknown
}

interface AcertoCalculado extends Partial<Totais> {
  verbas?: readonly (VerbaCalculada | null)[]
  dataProjetada?: string | null
}

/**
 * Number.isInteger also rejects NaN, infinities and numeric strings, so a value that passes can be
 * used as cents.
 */
const ehInteiro = (valor: unknown): valor is number => Number.isInteger(valor)

/**
 * Returns a list of none or one so that flatMap can drop a bad line and convert a good one in a
 * single pass.
 */
function verbaDoTermo(verba: VerbaCalculada | null): VerbaDoTermo[] {
  const { id, rotulo, centavos, tipo, provisionadoCentavos } = verba ?? {}
  // A line of 0 cents is kept; one with 1050.5, a string or no amount disappears.
  if (!ehInteiro(centavos)) return []
  return [
    {
      id: String(id ?? ''),
      rotulo: String(rotulo ?? ''),
      centavos,
      tipo: tipo === 'desconto' ? 'desconto' : 'provento',
      ...(ehInteiro(provisionadoCentavos) && { provisionadoCentavos }),
    },
  ]
}

/** Nulo quando o acerto não foi calculado, ou as datas não servem. */
export function termoDeRescisaoCongelado<Dados extends DadosDoDesligamento>(
  calculo: AcertoCalculado | null | undefined,
  dados: Dados | null | undefined,
  congeladoEm: string,
  opcoes: OpcoesDoTermo = {},
): TermoDeRescisao<Dados> | null {
  const { proventosCentavos, descontosCentavos, liquidoCentavos } = calculo ?? {}
  const verbas = calculo?.verbas?.flatMap(verbaDoTermo) ?? []
  const pagamentoEm = opcoes.pagamentoEm || null
  // Lines are counted after the filter, so a settlement whose lines were all dropped yields null
  // as well.
  if (!dados?.motivo || !ehDiaIso(dados.desligamento) || !verbas.length) return null
  if (!ehInteiro(proventosCentavos) || !ehInteiro(descontosCentavos) || !ehInteiro(liquidoCentavos)) return null
  // ISO days sort correctly as text, so a plain comparison works: for a dismissal on 2024-05-10,
  // payment on the 10th passes and on the 9th gives null. No payment date is acceptable.
  if (pagamentoEm && (!ehDiaIso(pagamentoEm) || pagamentoEm < dados.desligamento)) return null
  // With ?? an explicit 0 in the options beats the dismissal data, while null or undefined falls
  // back to it.
  const percAliment = opcoes.percAliment ?? dados.percAliment ?? null
  const vrAlimCentavos = opcoes.vrAlimCentavos ?? dados.vrAlimCentavos ?? null
  // "1" percentual, "2" valor, "3" os dois.
  const pensAlim = (percAliment ? 1 : 0) + (vrAlimCentavos ? 2 : 0)
  // For pensAlim, a percentage of 30 plus a value of 50000 cents gives 1 + 2, stored as "3";
  // neither gives 0, stored as null. A pensAlim passed in the options wins over this sum. The
  // dismissal data is cloned so that later changes to the caller's object do not reach the frozen
  // record.
  return {
    tipo: 'termo_de_rescisao',
    motivo: dados.motivo,
    dataDesligamento: dados.desligamento,
    avisoTrabalhado: dados.avisoTrabalhado === true,
    avisoDispensado: dados.avisoDispensado === true,
    dataProjetada: calculo?.dataProjetada || null,
    dataDoAviso: opcoes.dataDoAviso || dados.dataDoAviso || null,
    verbas,
    proventosCentavos,
    descontosCentavos,
    liquidoCentavos,
    calculo: structuredClone(dados),
    pensAlim: opcoes.pensAlim ?? (pensAlim ? String(pensAlim) : null),
    percAliment,
    vrAlimCentavos,
    pagamentoEm,
    congeladoEm,
  }
}
