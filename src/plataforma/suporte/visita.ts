import type { MotivoDado } from './textos'

// Por aba, como o ambiente em que a equipe entrou: uma visita dura o que durar a aba dela.
const CHAVE_DO_MOTIVO = 'tarvo.motivoDoSuporte'
const CHAVE_DA_VISITA = 'tarvo.visitaDoSuporte'
const MOTIVO_VALE_MS = 10 * 60_000

interface MotivoGuardado extends MotivoDado {
  orgId: string
  em: number
}

/** A entrada que o histórico do cliente já tem. */
interface Visita {
  orgId: string
  /** Quem entrou: outra pessoa pode entrar no sistema por esta mesma aba. */
  uid: string
  em: number
}

function ler<T>(chave: string): T | null {
  try {
    return JSON.parse(sessionStorage.getItem(chave) ?? 'null')
  } catch {
    return null
  }
}

function guardar(chave: string, valor: object | null): void {
  try {
    if (valor) sessionStorage.setItem(chave, JSON.stringify(valor))
    else sessionStorage.removeItem(chave)
  } catch (erro) {
    console.warn('[suporte] não consegui guardar a visita', erro)
  }
}

/** O motivo escolhido ao entrar espera aqui até o ambiente do cliente o registrar. */
export function guardarMotivo(orgId: string, { motivo, detalhe }: MotivoDado): void {
  guardar(CHAVE_DA_VISITA, null)
  guardar(CHAVE_DO_MOTIVO, { orgId, motivo, detalhe, em: Date.now() } satisfies MotivoGuardado)
}

export function tomarMotivo(orgId: string): MotivoDado | null {
  const guardado = ler<MotivoGuardado>(CHAVE_DO_MOTIVO)
  guardar(CHAVE_DO_MOTIVO, null)
  return guardado?.orgId === orgId && Date.now() - guardado.em < MOTIVO_VALE_MS ? guardado : null
}

export function entradaRegistrada(orgId: string, uid: string): boolean {
  const visita = ler<Visita>(CHAVE_DA_VISITA)
  return visita?.orgId === orgId && visita.uid === uid
}
export const marcarEntrada = (orgId: string, uid: string): void =>
  guardar(CHAVE_DA_VISITA, { orgId, uid, em: Date.now() } satisfies Visita)
export const esquecerVisita = (): void => guardar(CHAVE_DA_VISITA, null)

export function minutosDaVisita(orgId: string): number | null {
  const visita = ler<Visita>(CHAVE_DA_VISITA)
  return visita?.orgId === orgId ? (Date.now() - visita.em) / 60_000 : null
}
