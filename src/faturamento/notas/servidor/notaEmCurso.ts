/*
 * Builds and commits the writes that carry one invoice forward. comAMudanca adds the invoice's
 * update to a batch, and the other two functions hand that batch to banco.escrever. mudarNota
 * opens a batch of its own, while autorizarNota also accepts one that already holds writes, so
 * these land together with the authorisation.
 */
import type { Banco, Lote } from '@nuvem/servidor/banco'
import type { NotaFiscalServico as Nota } from '../../tipos'
import type { MotivoDaRecusa } from '../tipos'
import { caminhoDaNota } from './guardados'

/** Só o gatilho muda uma nota em andamento, e ele atende uma de cada vez: aqui não há corrida. */
export interface NotaEmCurso {
  banco: Banco
  raiz: string
  nota: Nota
}

/**
 * The spread order matters: ultimaFalha is cleared first, so an old failure stays only if mudanca
 * sets it again, and atualizadoEm comes last, so no caller can override it.
 */
export const comAMudanca = (lote: Lote, { raiz, nota }: NotaEmCurso, mudanca: Partial<Nota>): Lote =>
  lote.atualizar(caminhoDaNota(raiz, nota.id), {
    ultimaFalha: '',
    ...mudanca,
    atualizadoEm: new Date(),
  })

export const mudarNota = (emCurso: NotaEmCurso, mudanca: Partial<Nota>) =>
  emCurso.banco.escrever(comAMudanca(emCurso.banco.lote(), emCurso, mudanca))

/** A substituída cai no mesmo commit. */
export function autorizarNota(emCurso: NotaEmCurso, autorizacao: Partial<Nota>, lote = emCurso.banco.lote()) {
  const { banco, raiz, nota } = emCurso
  if (nota.substitui)
    lote.atualizar(caminhoDaNota(raiz, nota.substitui), { situacao: 'substituida', atualizadoEm: new Date() })
  return banco.escrever(comAMudanca(lote, emCurso, { ...autorizacao, situacao: 'autorizada' }))
}

export const houve = (recusas: readonly MotivoDaRecusa[], ...codigos: string[]): boolean =>
  recusas.some(({ codigo }) => codigos.includes(codigo))

export const numaRecusaSo = (recusas: readonly MotivoDaRecusa[]): MotivoDaRecusa => ({
  codigo: recusas.map(({ codigo }) => codigo).join(', '),
  texto: recusas.map(({ texto }) => texto).join(' '),
})
