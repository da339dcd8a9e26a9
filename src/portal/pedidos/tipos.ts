import type { Dia } from '@/data/calendario/dias'

export const COLECAO_PORTAL_PEDIDOS = 'portal_pedidos'
export const CONFIG_PORTAL_PEDIDOS = 'portal_pedidos'

/** Na ordem em que se oferecem e em que se configuram. */
export const TIPOS_DE_PEDIDO = [
  'duvida',
  'pagamento',
  'ponto_esquecido',
  'vale_cartao',
  'documento',
  'uniforme_troca',
  'material_perda',
  'perda_do_celular',
  'conferencia_material',
] as const
export type TipoDePedidoDoPortal = (typeof TIPOS_DE_PEDIDO)[number]

export const ESTADOS_ABERTOS = ['enviado', 'recebido', 'em_analise', 'devolvido'] as const
const ESTADOS_FECHADOS = ['resolvido', 'recusado', 'cancelado'] as const
export type EstadoDoPedidoDoPortal = (typeof ESTADOS_ABERTOS | typeof ESTADOS_FECHADOS)[number]

export type EventoDoPedidoDoPortal =
  | 'criou'
  | 'anexou'
  | 'respondeu'
  | 'cancelou'
  | 'reabriu'
  | 'viu'
  | 'assumiu'
  | 'devolveu'
  | 'resolveu'
  | 'recusou'
  | 'nota'
  | 'prazo'
  | 'bloqueio'

export interface PassoDoPedido {
  evento: EventoDoPedidoDoPortal
  em: string
  /** Quem fez: a própria pessoa, alguém da empresa, ou o sistema. */
  lado: 'pessoa' | 'empresa' | 'sistema'
  porUid?: string
  porNome?: string
  texto?: string
  /** Um administrador mandou a resposta apesar da palavra que soa como acusação. */
  textoLiberado?: true
}

export interface AnexoDoPedido {
  id: string
  nome: string
  tipo: string
  bytes: number
  lado: 'pessoa' | 'empresa'
  em: string
  caminho: string
}

/** Coleção `portal_pedidos`: o que um colaborador pede à empresa. Só o servidor a grava. */
export interface PedidoDoPortal {
  id: string
  funcionarioId: string
  funcionarioNome: string
  funcao?: string
  postoNome?: string
  tipo: TipoDePedidoDoPortal
  estado: EstadoDoPedidoDoPortal
  aberto: boolean
  urgente: boolean
  dados: Readonly<Record<string, string>>
  /** Como se chamava o material citado, que nos dados é só um id. */
  nomes?: Readonly<Record<string, string>>
  /** Seis números, um hífen e letras ou números. */
  protocolo: string
  prazoEm?: Dia | null
  criadoEm: string
  decididoEm?: string | null
  reaberturas: number
  responsavelUid?: string | null
  responsavelNome?: string | null
  resposta?: string | null
  motivo?: string | null
  /** Desde quando espera pela pessoa: esses dias voltam ao prazo. */
  paradoDesde?: Dia | null
  linha: readonly PassoDoPedido[]
  anexos: readonly AnexoDoPedido[]
}

export type TipoDeCampoDoPedido = 'texto' | 'linha' | 'opcao' | 'dia' | 'mes' | 'horas' | 'material'

export interface CampoDoPedido {
  chave: string
  rotulo: string
  tipo: TipoDeCampoDoPedido
  obrigatorio: boolean
  ajuda?: string
  /** Só nas de escolher. */
  opcoes?: readonly { id: string; nome: string }[]
}

export interface RespostaPronta {
  id: string
  titulo: string
  texto: string
}

export interface ConfigDoTipoDePedido {
  ligado: boolean
  prazoDias: number
  aceitaAnexo: boolean
  /** As pessoas que decidem este tipo; vazia, quem pode responder. */
  decidem: string[]
}

/** O documento `portal_pedidos` de `config`. */
export interface ConfigDosPedidosDoPortal {
  tipos: Record<TipoDePedidoDoPortal, ConfigDoTipoDePedido>
  respostas: Record<TipoDePedidoDoPortal, RespostaPronta[]>
  telefoneUrgente: string
  diasParaSubir: number
}
