import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { mapa } from '@/frota/regras/valores'
import type { Respostas } from '../checklistMotor'

const COMECO = 'tarvo-checklist-rascunho:'
const VALIDADE_DO_RASCUNHO = 64_800_000

export interface RascunhoDoChecklist {
  execId: string
  inicioEm: string
  respostas: Respostas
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
  COMECO + [orgId, modeloId, uid, postoId ?? '', visitaExecId ?? ''].join(':')

function lerGuardado(chave: string, agora: number): RascunhoDoChecklist | null {
  const guardado = mapa(JSON.parse(localStorage.getItem(chave) ?? 'null'))
  const inicio = paraMs(guardado.inicioEm)
  const inteiro =
    typeof guardado.execId === 'string' && guardado.execId && mapa(guardado.respostas) === guardado.respostas
  const vale = inteiro && inicio !== null && agora - inicio < VALIDADE_DO_RASCUNHO
  return vale ? (guardado as unknown as RascunhoDoChecklist) : null
}

const semFalhar = <T>(fazer: () => T, senao: T): T => {
  try {
    return fazer()
  } catch {
    return senao
  }
}

/** O que ficou a meio; os velhos, deste e dos outros checklists, são esquecidos. */
export function abrirRascunho(chave: string, agora = agoraEmMs()): RascunhoDoChecklist | null {
  const chaves = semFalhar(() => Object.keys(localStorage).filter(outra => outra.startsWith(COMECO)), [])
  for (const guardada of chaves) if (!semFalhar(() => lerGuardado(guardada, agora), null)) esquecerRascunho(guardada)
  return semFalhar(() => lerGuardado(chave, agora), null)
}

export const guardarRascunho = (chave: string, rascunho: RascunhoDoChecklist): void =>
  semFalhar(() => localStorage.setItem(chave, JSON.stringify(rascunho)), undefined)

export const esquecerRascunho = (chave: string): void => semFalhar(() => localStorage.removeItem(chave), undefined)
