export interface FotoDoPasso {
  /** A pasta das telas e a chave da foto: "geral:funcionarios". */
  tela: string
  /** O passo que ela mostra; o primeiro é 1. */
  passo: number
  legenda?: string
}

export interface TarefaDoArtigo {
  titulo: string
  /** O que está entre aspas é um rótulo que existe na tela. */
  passos: readonly string[]
  dica?: string
  fotos?: readonly FotoDoPasso[]
}

/** Cada sala traz os seus em `ajuda.ts`. */
export interface Artigo {
  id: string
  /** O que vem antes de ":" serve de título curto. */
  titulo: string
  resumo: string
  palavras?: readonly string[]
  /** As telas de que ele fala; a primeira é a dele. */
  telas: readonly string[]
  tarefas: readonly TarefaDoArtigo[]
  perguntas?: readonly { pergunta: string; resposta: string }[]
  problemas?: readonly { sintoma: string; oQueFazer: string }[]
}

export interface ParteDaAula {
  chave: string
  titulo: string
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
  pedir?: string
  passos: readonly string[]
  conferir?: string
  seFaltar?: string
  tela?: string
  artigo?: string
  aula?: string
}

export interface FaseDoRoteiro {
  titulo: string
  etapas: readonly EtapaDoRoteiro[]
}
