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

/** Cada sala traz os das suas telas em `ajuda.ts`. */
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
