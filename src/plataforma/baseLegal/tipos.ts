import type { tiposDeFonte } from '@/contador/valores/agente'
import type { DimensoesDaLinha, EstagioDeLiberacao, LinhaDaBase } from '@/data/base/linhas'
import type { UnidadeDaBase } from '@/data/base/valores'
import type { Dia } from '@/data/calendario/dias'

export const VALORES_GLOBAIS = 'fiscal_global_valores'
export const PUBLICACOES = 'fiscal_global_publicacoes'
export const DEFINICOES = 'fiscal_global_definicoes'
export const FONTES = 'fiscal_global_fontes'
export const EXECUCOES = 'fiscal_global_execucoes'
export const LEITURAS = 'fiscal_global_extracoes'

/** Um documento de `fiscal_global_valores`: a linha que as contas leem e o que é preciso para a fechar e reabrir. */
export interface ValorGlobal extends LinhaDaBase {
  id: string
  /** O fim que se publicou, antes de outra linha a fechar. */
  fimPublicado?: Dia | null
  /** Quando chegou aos clientes que a recebem: de duas que começam no mesmo dia, vale a última. */
  liberadaEm?: string
}

export type SituacaoDaPropagacao = 'na_fila' | 'andando' | 'repetindo' | 'concluida' | 'interrompida_pelo_desfazer'

export interface PropagacaoDaPublicacao {
  situacao: SituacaoDaPropagacao
  geradas: number
  ambientes: number
  faltam: string[]
}

/** Coleção `fiscal_global_publicacoes`; o id é o da linha em `fiscal_global_valores`. */
export interface PublicacaoNaBase {
  id: string
  tipo: 'publicacao'
  em: string
  porUid: string
  chave: string
  rotulo?: string
  dimensoes: DimensoesDaLinha
  valorNovo: unknown
  unidade: UnidadeDaBase
  vigencia: { inicio: Dia; fim: Dia | null }
  norma: string
  url: string | null
  degrau: EstagioDeLiberacao
  ambientesDoDegrau: string[]
  efeitoImediato: boolean
  desfeitaEm?: string
  desfeitaPorUid?: string
  motivoDoDesfazer?: string
  atualizacoes?: PropagacaoDaPublicacao
}

export type NivelDaFonte = keyof typeof tiposDeFonte

/** Coleção `fiscal_global_fontes`: de onde o agente pode ler. */
export interface OrigemDoMapa {
  id: string
  host: string
  prefixo: string
  nivel: NivelDaFonte
  orgao: string
  vinculoProvado: { url: string; em: Dia } | null
}
