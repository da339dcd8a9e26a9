/*
 * Holds the shapes a service note passes through: the draft with its parties, service and values,
 * the problems found while building it, and the situations it goes through afterwards. Amounts are
 * kept in cents and rates as percentages. Apart from the list of substitution codes, nothing here
 * exists at run time.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import type { AmbienteDaNota, ProvedorDaNota } from '../fiscal/dadosFiscaisDaEmpresa'
import type { RegimeDaNota } from '../fiscal/tipos'

export interface EnderecoDoTomador {
  cep: string
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  municipioIbge: string
  uf: string
}

export type EnderecoDoImovel = Omit<EnderecoDoTomador, 'municipioIbge' | 'uf'>

/**
 * valoresDaNota fills baseIssCentavos with the full gross and liquidoCentavos with gross minus
 * totalRetidoCentavos. issCentavos may be above zero with issRetido false; that ISS does not lower
 * the net.
 */
export interface ValoresDaNota {
  servicoCentavos: number
  baseIssCentavos: number
  /** Nulo quando o ISS vai dentro do DAS do Simples. */
  issPct: number | null
  issCentavos: number
  issRetido: boolean
  inssCentavos: number
  irrfCentavos: number
  pisCentavos: number
  cofinsCentavos: number
  csllCentavos: number
  totalRetidoCentavos: number
  liquidoCentavos: number
}

/** Só informa: a nota leva os códigos, e a conta é do governo. Alíquota nula é a que ainda não foi publicada. */
export interface IbsCbsDaNota {
  cst: string
  cClassTrib: string
  cIndOp: string
  /**
   * A null rate goes with zero cents, because ibsCbsDaNota calculates with 0 and still keeps the
   * null here. Readers must tell "no rate" from a rate of zero by this field, not by the amount.
   */
  cbsPct: number | null
  cbsCentavos: number
  ibsUfPct: number | null
  ibsUfCentavos: number
  ibsMunPct: number | null
  ibsMunCentavos: number
}

/**
 * Narrow by `tipo` before reading a rate: the 'indicador' form has none.
 */
export type TributosAproximados =
  | { tipo: 'indicador' }
  | { tipo: 'simples'; pct: number }
  | { tipo: 'percentual'; fed: number; est: number; mun: number; estimado: boolean }

export interface RascunhoDaNota {
  competencia: Mes
  dataCompetencia: Dia
  ambiente: AmbienteDaNota
  provedor: ProvedorDaNota
  serie: string
  prestador: {
    razaoSocial: string
    cnpj: string
    inscricaoMunicipal: string
    municipioIbge: string
    regimeId: RegimeDaNota['id']
  }
  tomador: {
    razaoSocial: string
    tipo: 'cpf' | 'cnpj'
    documento: string
    email?: string
    endereco?: EnderecoDoTomador
  }
  servico: {
    itemLc116: string
    cTribNac: string
    nbs?: string
    cTribMun?: string
    descricao: string
    municipioPrestacaoIbge: string
    municipioPrestacaoNome: string
    ufPrestacao: string
  }
  valores: ValoresDaNota
  tributos: TributosAproximados
  ibscbs?: IbsCbsDaNota
  /** Só no serviço que o IBS/CBS liga a um imóvel. */
  imovel?: EnderecoDoImovel
}

export interface ProblemaDaNota {
  nivel: 'bloqueia' | 'aviso'
  texto: string
  comoCorrigir: string
  origem?: 'base'
  /** O que vem depois de "/app/". */
  tela?: string
}

/**
 * ROTULO_DA_SITUACAO must have a label for each member, so a new one fails to compile until it
 * gets one. The group lists in situacaoDaNota.ts give no such warning: a member left out of them
 * is treated as authorised.
 */
export type SituacaoDaNota =
  | 'na_fila'
  | 'processando'
  | 'erro_transitorio'
  | 'autorizada'
  | 'rejeitada'
  | 'cancelamento_solicitado'
  | 'em_analise_fiscal'
  | 'cancelamento_indeferido'
  | 'cancelada'
  | 'substituida'

export type QuemNegou = 'sefin' | 'prefeitura'

/**
 * `as const` keeps the literal values, and CodigoDaSubstituicao is derived from them: a code added
 * here enters the type as well.
 */
export const CODIGOS_DA_SUBSTITUICAO = ['01', '02', '03', '04', '05', '99'] as const

export type CodigoDaSubstituicao = (typeof CODIGOS_DA_SUBSTITUICAO)[number]

export interface MotivoDaRecusa {
  codigo: string
  texto: string
}

export type TipoDeArquivoDaNota = 'xml' | 'pdf'

export interface ConsultaAoMunicipio {
  ok: boolean
  texto: string
  avisos: string[]
  competencia: Mes
  aviso: string
}
