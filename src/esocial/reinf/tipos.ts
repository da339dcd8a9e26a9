import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { AmbienteDoEvento, TotalizadorDoEsocial } from '../tipos'

export const COLECOES_DA_REINF = {
  config: 'reinf_config',
  eventos: 'reinf_eventos',
  // Daqui em diante, só o servidor lê.
  xml: 'reinf_xml',
  respostas: 'reinf_respostas',
  sequencias: 'reinf_sequencias',
  ensaio: 'reinf_ensaio',
} as const

/** Coleção `reinf_config`, com o id da empresa: a Reinf se liga à parte do eSocial. */
export interface ConfigDaReinf {
  id: string
  ambiente?: AmbienteDoEsocial
}

export interface ProblemaDaReinf {
  texto: string
  comoResolver: string
}

export interface PendenciaDaReinf extends ProblemaDaReinf {
  campo: string
}

export interface ParDaReinf {
  baseCentavos: number
  retencaoCentavos: number
}

export interface NotaDoR2020 extends ParDaReinf {
  faturaId: string
  serie: string
  numero: string
  dataEmissao: Dia
  vlrBrutoCentavos: number
  tpServico: string
}

/** As notas de um tomador no mês, como estão hoje no faturamento. */
export interface EventoR2020 {
  estabCnpj: string
  tomadorCnpj: string
  tomadorNome: string
  notas: NotaDoR2020[]
  totais: ParDaReinf & { brutoCentavos: number }
}

export interface PendenciaDoMesDaReinf {
  faturaId: string
  numero: string
  clienteNome: string
  problema: PendenciaDaReinf
}

export interface PreviaDaReinf {
  perApur: Mes
  eventos: EventoR2020[]
  pendencias: PendenciaDoMesDaReinf[]
}

/** O que é um só para o CNPJ, e por isso pode ter saído de outro estabelecimento. */
export interface MesDoCnpj {
  fechamentoDeOutro?: FechamentoDaReinf
  /** Em centavos, pelas notas dos outros estabelecimentos. */
  creditoPrevistoDosOutros: number
  s5011?: TotalizadorDoEsocial
  s5012?: TotalizadorDoEsocial
}

export interface PreviaComOCnpj extends PreviaDaReinf {
  doCnpj: MesDoCnpj
}

export interface PrestadoNaReceita {
  tomadorCnpj: string
  baseCentavos: number
  retPrincCentavos: number
  retAdicCentavos: number
}

export interface TotalizadorReinf {
  /** O retorno de um R-2020, ou o do fechamento. */
  tipo: 'R-9001' | 'R-9011'
  prestados: PrestadoNaReceita[]
  ilegiveis: number
  /** "3": fechado sem movimento. */
  indExistInfo?: string
}

/** O fechamento do mês visto de um estabelecimento: os `prestados` são os dele. */
export interface FechamentoDaReinf extends TotalizadorReinf {
  creditoDoCnpjCentavos: number
}

export type SituacaoDoEventoReinf =
  'na_fila' | 'enviando' | 'enviado' | 'aceito' | 'recusado' | 'atencao' | 'substituido'

export const EM_ABERTO: readonly SituacaoDoEventoReinf[] = ['na_fila', 'enviando', 'enviado', 'atencao']

/** O R-1000 não é de mês nenhum. */
export const SEM_MES = ''

/** Coleção `reinf_eventos`, com o `idEvento` por id. Só o servidor a grava. */
export interface EventoReinf {
  id: string
  idEvento: string
  empresaId: string
  /** A raiz do CNPJ. */
  contribuinte: string
  ambiente: AmbienteDoEvento
  tipo: 'R-1000' | 'R-2020' | 'R-2099'
  perApur: Mes
  situacao: SituacaoDoEventoReinf
  /** Muda quando muda o que o evento declara. */
  resumo: string
  criadoEm: string
  iniValid?: Mes
  tomadorCnpj?: string
  tomadorNome?: string
  totais?: EventoR2020['totais']
  /** As notas que declara: aceitas, não mudam de tomador nem de serviço com o cadastro. */
  notas?: Pick<NotaDoR2020, 'faturaId' | 'numero' | 'tpServico'>[]
  retifica?: boolean
  /** O aceito cujo lugar este toma, se for aceito também. */
  substitui?: string
  recibo?: string
  motivo?: string | null
  ocorrencias?: { codigo: string; descricao: string }[]
  totalizador?: TotalizadorReinf
  /** Num fechamento, que é do CNPJ inteiro: o que os outros estabelecimentos tinham declarado no mês. */
  deOutras?: (ParDaReinf & { empresaId: string; tomadorCnpj: string })[]
  /** Os outros estabelecimentos por que fala, ainda que nada tivessem a declarar. */
  irmas?: string[]
  protocolo?: string | null
  /** Quando a fila volta a ele; sem isto, só anda se alguém pedir. */
  proximaVezEm?: string | null
  tentativas?: number
  /** Pode estar na Receita sem que se saiba. */
  emDuvida?: boolean
}
