import type { LocalDoChecklist, ModeloLido } from '../checklistMotor'

/** O que fica de um checklist para quem o pediu. */
export interface ResultadoDoPreenchimento {
  execId: string
  em: string
  pct: number | null
  naoConformes: number
  reprovado: boolean
  /** Os nomes dos itens que falharam, até dez. */
  pontos: string[]
}

export interface PropsDoPreenchimento {
  /** Já lido por `lerModelo`. */
  modelo: ModeloLido
  local: LocalDoChecklist
  /** Dentro de uma rota: a execução dela e o posto em que o supervisor está. */
  visita?: { execId: string; postoId: string }
  /** Chamado depois do envio, também sem sinal. */
  aoConcluir: (resultado: ResultadoDoPreenchimento) => void
  /** Sair sem enviar: o que se respondeu continua neste aparelho. */
  aoSair: () => void
}
