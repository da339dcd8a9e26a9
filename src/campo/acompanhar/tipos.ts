/** O relatório de uma visita, em poucas linhas: é o que os seguintes mostram do mesmo posto. */
export interface ResumoDoRelatorio {
  data: string
  supervisorNome: string
  minutos: number | null
  pct: number | null
  ocorrencias: number
  texto: string
}

/** Como foi o relatório da visita de um posto ao cliente. Só o servidor o grava. */
export interface EnvioDoRelatorioDaVisita {
  id: string
  execId: string
  postoId: string
  clienteId: string | null
  supervisorId: string
  /** Do último que saiu. */
  resumo?: ResumoDoRelatorio | null
  ultimo?: UltimoEnvio | null
  /** A vez que o servidor tomou para o mandar sozinho. */
  auto?: { reservadoEm: string } | null
  temLink?: boolean
  /** Até quando o link abre. */
  linkAte?: string | null
}

export interface UltimoEnvio {
  ok: boolean
  erro: string
  em: string
  origem: 'automatico' | 'manual'
  porNome: string
  paraMascarado: string
}

/** Quem pode abrir o relatório de uma visita pelo link, além de quem está no cadastro do cliente. */
export interface QuemAbre {
  autorizados: string[]
  /** Os últimos que abriram, e quando. */
  abriram: { email: string; em: string }[]
}
