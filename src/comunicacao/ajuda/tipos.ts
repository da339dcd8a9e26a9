export interface ParteDaAula {
  chave: string
  titulo: string
  /** O que se lê e se ouve em cada passo. */
  passos: readonly string[]
}

export interface Aula {
  id: string
  titulo: string
  resumo: string
  para: string
  telas: readonly string[]
  /** A página da aula, em "/aulas/". */
  endereco: string
  partes: readonly ParteDaAula[]
}

/** O que o progresso e a capa de uma aula precisam saber dela. */
export interface MidiaDaAula {
  pasta: string
  capa: string
  partes: readonly { chave: string; passos: number; segundos: number }[]
}

export interface Trilha {
  id: string
  titulo: string
  resumo: string
  funcao: string
  /** A aula que dá a capa. */
  capa: string
  aulas: readonly string[]
  aprende: readonly string[]
}

export interface EtapaDoRoteiro {
  id: string
  titulo: string
  quem: string
  quando?: string
  porque: string
  /** O que o cliente precisa mandar antes. */
  pedir?: readonly string[]
  passos: readonly string[]
  conferir?: readonly string[]
  seFaltar?: string
  tela?: string
  artigo?: string
  aula?: string
}

export interface FaseDoRoteiro {
  titulo: string
  etapas: readonly EtapaDoRoteiro[]
}

/** No `config` do ambiente: só um administrador o lê e o muda. */
export const DOCUMENTO_DO_ROTEIRO = 'roteiro_de_implantacao'

/** Quem marcou uma etapa do roteiro, e quando. */
export interface EtapaFeita {
  porNome: string
  em: string
}

/** O que se guarda no documento dele. */
export interface RoteiroGuardado {
  id: string
  /** Pelo id da etapa. */
  feitas?: Record<string, EtapaFeita | undefined>
}

export type TipoDeTopico = 'artigo' | 'tarefa' | 'pergunta' | 'problema' | 'aula' | 'tela'

/** O que a busca da Central de Ajuda acha. */
export interface TopicoDaAjuda {
  id: string
  tipo: TipoDeTopico
  titulo: string
  onde: string
  trecho: string
  artigoId?: string
  /** O lugar da tarefa, da pergunta ou do problema no artigo. */
  posicao?: number
  /** De uma aula. */
  endereco?: string
  /** De uma tela, a chave dela. */
  tela?: string
  cabeca: string
  corpo: string
}
