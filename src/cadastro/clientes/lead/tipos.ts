import type { Dia } from '@/data/calendario/dias'

export const ETAPAS_ABERTAS = ['Lead', 'Contato', 'Visita', 'Proposta', 'Negociação'] as const
export const ETAPAS_FECHADAS = ['Ganhou', 'Perdeu'] as const

/** Na ordem do funil. */
export const ETAPAS_DO_FUNIL = [...ETAPAS_ABERTAS, ...ETAPAS_FECHADAS] as const

export type EtapaAberta = (typeof ETAPAS_ABERTAS)[number]
export type EtapaDoFunil = (typeof ETAPAS_DO_FUNIL)[number]

/** Os quatro primeiros são os do dia a dia. */
export const TIPOS_DE_ATIVIDADE = [
  'Ligação',
  'WhatsApp',
  'Visita',
  'Anotação',
  'E-mail',
  'Reunião',
  'Documento',
  'Proposta',
] as const

export type TipoDeAtividade = (typeof TIPOS_DE_ATIVIDADE)[number]

export const MOTIVOS_DE_PERDA = [
  'Preço',
  'Concorrente',
  'Ficou com o fornecedor atual',
  'Exigência que não atendemos',
  'Adiou a contratação',
  'Parou de responder',
  'Outro',
] as const

export interface AtividadeDoLead {
  id: string
  tipo: TipoDeAtividade
  texto: string
  /** Um instante, com ou sem o fuso de quem anotou, ou só o dia. */
  em: string
  por?: string
  resultado?: string
}

export interface ContatoDaOportunidade {
  id: string
  nome: string
  cargo?: string
  telefone?: string
  email?: string
  /** De um só. */
  principal?: boolean
}

export interface EventoDeEtapa {
  etapa: EtapaDoFunil
  /** Só o dia, num lead que veio de planilha. */
  em: string
  por?: string
}

export interface ProximaAcao {
  texto: string
  data: Dia
  hora?: string
  tipo?: TipoDeAtividade
}

/** Coleção `oportunidades`: uma empresa que ainda pode virar cliente. */
export interface Oportunidade {
  id: string
  nome: string
  /** CNPJ ou CPF. */
  cnpj?: string
  segmento?: string
  cidade?: string
  uf?: string
  origem?: string
  /** Quem vende, e a conta dessa pessoa. */
  responsavel?: string
  responsavelUid?: string
  contatos?: ContatoDaOportunidade[]
  /** Nome e telefone do contato principal. */
  contato?: string
  telefone?: string
  servicos?: string[]
  postosEstimados?: number
  escalaDesejada?: string
  valorEstimadoCentavos?: number
  previsaoFechamento?: Dia
  probabilidadePct?: number
  /** Quem atende esta empresa hoje, e até quando. */
  fornecedorAtual?: string
  vencimentoContratoAtual?: Dia
  valorAtualContratoCentavos?: number
  etapa: EtapaDoFunil
  eventos?: EventoDeEtapa[]
  abertoEm?: string
  fechadoEm?: string
  motivoPerda?: string
  motivoPerdaDetalhe?: string
  /** Quantas vezes um lead fechado voltou a ser negociado. */
  rodadas?: number
  proximaAcao?: ProximaAcao | null
  atividades?: AtividadeDoLead[]
  propostaId?: string
  clienteId?: string
}
