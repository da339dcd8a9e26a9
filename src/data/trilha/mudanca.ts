/** Um campo que mudou, já com os textos que a pessoa lê. */
export interface Mudanca {
  campo: string
  antes: string
  depois: string
}

export type AcaoDaTrilha = 'criacao' | 'alteracao' | 'exclusao'

/** Coleção `logs`: quem fez o quê, em que registro. Entra uma vez e não muda mais. */
export interface RegistroDeAuditoria {
  quando: string
  quemUid: string
  quemNome: string
  quemEmail: string
  acao: AcaoDaTrilha
  colecao: string
  setor: string
  docId: string
  alvo: string
  resumo: string
  mudancas: Mudanca[]
  funcionarioId: string | null
  /** Só quando a equipe da plataforma agiu dentro do ambiente, dando suporte. */
  modoSuporte?: true
  /** "servidor" nas entradas que o próprio servidor escreveu. */
  origem?: string
}
