/** Um campo que mudou, já com os textos que a pessoa lê. */
export interface Mudanca {
  campo: string
  antes: string
  depois: string
}

export type AcaoDaTrilha = 'criacao' | 'alteracao' | 'exclusao'

/** Em caracteres do JSON: ninguém apaga uma entrada, e por isso o servidor recusa as maiores. */
export const MAIOR_ENTRADA = 24_000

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
  /** A empresa do registro, quando não há ficha que a diga; a das outras entradas, o servidor traz da ficha. */
  empresaId?: string
  /** Só quando a equipe da plataforma agiu dentro do ambiente, dando suporte. */
  modoSuporte?: true
  /** "servidor" nas entradas que o próprio servidor escreveu. */
  origem?: string
  /** Feito no aplicativo da rua, e não no computador. */
  noAplicativo?: true
}

/** O mesmo, como se lê: a coleção `logs`. */
export interface EntradaDaTrilha extends RegistroDeAuditoria {
  id: string
}
