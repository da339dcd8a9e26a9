import type { ItemDeEstrutura } from '@/faturamento/tipos'
import type { TributoPorFora } from '@/faturamento/tributos/tributosDoRegime'
import type { DeckDaApresentacao } from '../apresentacao/tipos'
import type { ItemDaProposta, ResultadoDoPreco } from '../precos/tipos'

export type StatusDaProposta = 'Rascunho' | 'Enviada' | 'Aceita' | 'Recusada'

/** Um texto, uma lista de textos ou pares de título e texto, conforme a forma do bloco. */
export type ValorDoBloco = string | string[] | ParDoBloco[]

export interface ParDoBloco {
  titulo: string
  texto: string
  marca?: string
}

export type TextosPorBloco = Record<string, ValorDoBloco>

/** Um texto que a empresa, um modelo ou a proposta pode reescrever ou esconder. */
export interface BlocoDeTexto {
  id: string
  grupo: string
  nome: string
  onde: 'documento' | 'apresentacao' | 'ambos'
  forma: 'texto' | 'lista' | 'pares'
  padrao: ValorDoBloco
  ocultavel?: true
  /** A frase que diz quando o bloco é usado. */
  quando?: string
  /** Dos pares: o nome do título, do texto e, se houver, da marca. */
  rotulos?: readonly string[]
}

/** Por onde o documento e os slides leem os textos, já com os campos preenchidos. */
export interface TextosDaProposta {
  /** A proposta tem um texto dela para o bloco. */
  tem: (id: string) => boolean
  oculto: (id: string) => boolean
  /** Sem negrito; "" se o bloco não é um texto. */
  puro: (id: string) => string
  html: (id: string) => string
  lista: (id: string) => string[]
  pares: (id: string) => ParDoBloco[]
}

export interface MedidaDaOperacao {
  pct: number
  base: number
  pessoas?: number
  postos?: number
  /** Todas as entradas foram batidas com o rosto. */
  soPeloRosto?: boolean
}

/** O que a operação mediu nos últimos meses, com base bastante para ser mostrado ao cliente. */
export interface IndicadoresMedidos {
  /** AAAA-MM. */
  de: string
  /** AAAA-MM-DD. */
  ate: string
  pontualidade?: MedidaDaOperacao
  rondas?: MedidaDaOperacao
  cobertura?: MedidaDaOperacao
}

interface ContagemDoMes {
  /** Quantas deram certo, e quantas foram medidas. */
  sim: number
  total: number
  pessoas?: number
  postos?: number
  soPeloRosto?: boolean
}

/** Coleção `indicadores_operacao`: o que o servidor mediu num mês. */
export interface MesMedido {
  id: string
  /** AAAA-MM. */
  competencia: string
  /** AAAA-MM-DD. */
  medidoAte: string
  calculadoEm?: string
  pontualidade?: ContagemDoMes
  rondas?: ContagemDoMes
  cobertura?: ContagemDoMes
}

/** Um ano do calendário dentro do contrato. */
export interface ValorDoAno {
  ano: number
  meses: number
  deMes: string
  ateMes: string
  modoTributo: 'unico' | 'calculado'
  mensalCentavos: number
  totalCentavos: number
  temPisCofins: boolean
  porFora: TributoPorFora[]
  avisos: string[]
}

export interface SupervisorDaProposta {
  nome: string
  telefone?: string
}

export interface ConvencaoDaProposta {
  /** A da biblioteca cujos pisos, noite e divisor fazem o preço; falta quando o nome foi só escrito. */
  id?: string
  nome: string
  sindicato?: string
  dataBase?: string
}

export interface AssinanteDaProposta {
  nome: string
  cargo?: string
}

/** O que o documento e a apresentação dizem da proposta, além do preço. */
export interface DadosDoDocumento {
  /** "rascunho" enquanto não há número. */
  numero: string
  clienteNome: string
  local?: string
  abertura?: string
  validadeDias: number
  prazoContratoMeses?: number
  /** AAAA-MM, quando o cliente já disse quando começa. */
  inicioVigencia?: string
  observacao?: string
  /** AAAA-MM-DD. */
  emitidaEm: string
  indicadores?: IndicadoresMedidos | null
  assinante?: AssinanteDaProposta | null
  supervisor?: SupervisorDaProposta | null
  convencao?: ConvencaoDaProposta | null
  descontoCentavos?: number
  porAno?: ValorDoAno[] | null
  regimeDeclarado?: string | null
  textos?: TextosPorBloco
  ocultos?: string[] | null
  portal?: string | null
}

export interface MarcaDaProposta {
  empresa: string
  cor: string | null
  sublinha: string | null
}

/** O que o cliente lê, como estava no envio. O contrato sai daqui, e não do que foi mudado depois. */
export interface PapelEnviado {
  dados: DadosDoDocumento
  resultado: ResultadoDoPreco
  marca: MarcaDaProposta
  em: string
  apresentacao: DeckDaApresentacao
  itens: ItemDaProposta[]
  estrutura: ItemDeEstrutura[]
  inicioVigencia?: string
  empresaId?: string
  clienteId?: string
}

export interface ValoresDaProposta {
  totalMensalCentavos: number
  totalAnualCentavos: number
  pessoas: number
  /** AAAA-MM-DD. */
  enviadaEm: string
}

export interface AceiteDaProposta {
  nome: string
  cargo?: string
  totalMensalCentavos: number
  em: string
}

/** Coleção `propostas`. */
export interface Proposta {
  id: string
  numero?: string
  status: StatusDaProposta
  clienteId?: string
  clienteNome?: string
  clienteEmail?: string
  empresaId?: string
  oportunidadeId?: string
  local?: string
  abertura?: string
  itens: ItemDaProposta[]
  estrutura?: ItemDeEstrutura[]
  validadeDias?: number
  prazoContratoMeses?: number
  inicioVigencia?: string
  regime?: 'simples' | 'presumido' | 'real'
  modoTributo?: 'calculado' | 'unico'
  descontoPct?: number
  supervisor?: SupervisorDaProposta
  convencao?: ConvencaoDaProposta
  assinante?: AssinanteDaProposta
  observacao?: string
  textos?: TextosPorBloco
  ocultos?: string[] | null
  modeloTextoId?: string | null
  modeloApresentacaoId?: string | null
  apresentacao?: DeckDaApresentacao | null

  valores?: ValoresDaProposta
  papelEnviado?: PapelEnviado
  tokenPublico?: string
  enviadaPorUid?: string
  aceite?: AceiteDaProposta
  contratoGeradoId?: string
  visualizacoes?: number
  primeiraVisualizacaoEm?: string
  ultimaVisualizacaoEm?: string
  leiturasSessoes?: number
  ultimaLeituraEm?: string
  criadoEm?: string
  atualizadoEm?: string
}

/** Coleção `propostas_em_lista`: a proposta sem o papel, a apresentação e os textos. */
export type PropostaEmLista = Omit<Proposta, 'papelEnviado' | 'apresentacao' | 'textos' | 'ocultos' | 'estrutura'>

/** Coleção `propostas_leituras`: uma abertura da apresentação pelo link. */
export interface LeituraDaProposta {
  id: string
  propostaId: string
  /** Quanto tempo em cada slide. */
  ms: number[]
  totalMs: number
  inicioEm: string
  aparelho?: string
}
