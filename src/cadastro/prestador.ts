import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'

export type TipoDePix = 'cpf' | 'celular' | 'email' | 'aleatoria'

export type RespostaExtra = string | number | boolean | string[]

export interface PedidoPeloLink {
  pixTipo?: TipoDePix
  pixChave?: string
  pixTitular?: string
  /** A que a ficha tinha quando se pediu esta: se já é outra, alguém a trocou entretanto. */
  chaveDeEntao?: string
  telefone?: string
  em: string
  /** O rosto de quem pediu, para quem confere: o da chave, se a pediu. */
  fotoUrl?: string
  /** O de quem pediu o telefone, quando foi noutra entrada pelo link; nulo, se nessa não veio foto. */
  fotoDoTelefoneUrl?: string | null
}

/** Coleção `prestadores`: quem trabalha por evento, fora do quadro. */
export interface Prestador {
  id: string
  nome: string
  cpf?: string
  telefone?: string
  email?: string
  dataNascimento?: Dia | ''
  endereco?: string
  observacoes?: string
  funcoes?: string[]
  diariaPadraoCentavos?: number
  cnvNumero?: string
  cnvValidade?: Dia
  reciclagemValidade?: Dia
  cnvConferidoEm?: Dia
  cnvConferidoPor?: string
  cnvDeclaracaoUrl?: string
  /** "Ativo", "Inativo" ou "Bloqueado". */
  status?: string
  motivoBloqueio?: string
  pixTipo?: TipoDePix
  pixChave?: string
  pixTitular?: string
  /** O servidor grava: a troca pedida pelo link, que espera decisão. */
  alteracaoPendente?: PedidoPeloLink
  /** Como acabou o último pedido, para a caixa de aprovações. */
  pedidoDecidido?: { decisao: 'aprovado' | 'recusado'; porUid: string; porNome: string; motivo?: string }
  pixAlteradoPeloLink?: {
    em: string
    deTipo: string | null
    deChave: string | null
    aprovadoPor: string
    aprovadoPorUid: string | null
    pedidoEm: string
  }
  /** O servidor grava: a última vez que alguém da empresa trocou a chave que já havia. */
  pixTrocadoNaFicha?: { em: string; por: string }
  camposExtras?: Record<string, RespostaExtra>
  podeAutorizarSubstituicao?: boolean
  autorizadorConcedidoPor?: string | null
  autorizadorConcedidoEm?: string | null
  origemCadastro?: 'link'
  /** A ficha em que esta se juntou: some das listas e fica guardada. */
  juntadaEm?: string
  juntadaPor?: string
  juntadaQuando?: string
  provisorio?: boolean
  consentimentoEm?: string
  antifraudeLiberadoPor?: string
  antifraudeLiberadoEm?: string
  temBiometria?: boolean
  fotoUrl?: string
  biometriaAtualizadaEm?: string
  fotoDesatualizada?: boolean
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}
