import { ehMapa } from '@nuvem/comum/valores'
import { rascunhosDoAparelho } from '@/data/offline/rascunhosDoAparelho'
import type { ItemDoChecklist, Respostas } from '../checklistMotor'

export interface RascunhoDoChecklist {
  execId: string
  inicioEm: string
  respostas: Respostas
  /** Os que se viam: o modelo pode mudar antes de a pessoa voltar. */
  itens?: readonly ItemDoChecklist[]
  observacoes?: string
  qrLido?: { texto: string; em: string } | null
  qrMotivo?: string
  /** Já se apertou "Enviar": a execução pode estar gravada, sem que a tela o tenha sabido. */
  mandado?: boolean
}

export interface DeQuemEOnde {
  orgId: string
  modeloId: string
  uid: string
  postoId: string | null
  /** A rota em que se preenche. */
  visitaExecId?: string
}

/** Uma rota usa o mesmo modelo em todos os postos, e um telefone passa de mão em mão: cada um tem o seu. */
export const chaveDoRascunho = ({ orgId, modeloId, uid, postoId, visitaExecId }: DeQuemEOnde): string =>
  [orgId, modeloId, uid, postoId ?? '', visitaExecId ?? ''].join(':')

export const {
  abrir: abrirRascunho,
  guardar: guardarRascunho,
  esquecer: esquecerRascunho,
} = rascunhosDoAparelho<RascunhoDoChecklist>(
  'tarvo-checklist-rascunho:',
  ({ execId, respostas }) => typeof execId === 'string' && !!execId && ehMapa(respostas),
)
