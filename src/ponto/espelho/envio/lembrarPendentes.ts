/*
 * Sends a reminder for each envelope in turn and reports progress after each one. A failure is
 * noted with the person's name and the loop goes on, so the returned toast covers the whole list.
 */
import { clienteDeAssinaturas } from '@/assinaturas/cliente'
import type { TipoDoToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LinhaDoAcompanhamento } from './acompanhamento'

export interface AndamentoDosLembretes {
  feitos: number
  total: number
  lembrados: number
  cedo: number
  falhas: string[]
}

/** Um de cada vez; devolve o que dizer no fim. */
export async function lembrarPendentes(
  linhas: readonly Pick<LinhaDoAcompanhamento, 'envelopeId' | 'nome'>[],
  aoAvancar: (andamento: AndamentoDosLembretes) => void,
): Promise<[string, TipoDoToast]> {
  const conta: AndamentoDosLembretes = { feitos: 0, total: linhas.length, lembrados: 0, cedo: 0, falhas: [] }
  // The first notice, with feitos at 0, lets the panel show the run before any answer arrives.
  aoAvancar({ ...conta })
  for (const { envelopeId, nome } of linhas) {
    try {
      const { lembrados } = await clienteDeAssinaturas.agir(envelopeId, 'lembrar', { seDevido: true })
      // A successful call that reminded nobody counts as too soon, not as a failure.
      conta[lembrados > 0 ? 'lembrados' : 'cedo']++
    } catch (erro) {
      // A new array instead of a push: the copies handed to aoAvancar are shallow and would share,
      // and change with, the same list.
      conta.falhas = [...conta.falhas, `${nome}: ${mensagemDeErro(erro, 'lembrar')}`]
    }
    conta.feitos++
    aoAvancar({ ...conta })
  }
  const { lembrados, cedo, falhas } = conta
  const partes = [
    `${lembrados} lembrete(s) enviados`,
    cedo && `${cedo} já tinham sido lembrados há pouco`,
    falhas.length && `${falhas.length} com problema`,
  ]
  return [`${partes.filter(Boolean).join(', ')}.`, falhas.length ? 'error' : 'success']
}
