/*
 * Asks the server for the supplier credentials at once and then every 5 minutes, keeping the last
 * good answer in state. A failure leaves that answer alone unless the error is a refusal or the
 * last success is over 12 hours old; then the list is emptied and totem stays.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import type { CredencialDoTotem } from './fornecedoresNaPorta'

const terceirosTotem = noServidor<typeof import('./servidor/terceirosTotem.funcao')>('terceirosTotem')

const DE_NOVO_MS = 5 * 60_000
const VALEM_MS = 12 * 3_600_000
const RECUSADO: ReadonlySet<string> = new Set(['permission-denied', 'unauthenticated', 'failed-precondition'])

interface Pacote {
  credenciais: readonly CredencialDoTotem[]
  totem: { localId: string; dispositivoId: string; nome: string } | null
}

/**
 * One shared array, so repeated empty answers keep the same reference and the listas memo in
 * usePorta is not rebuilt for them.
 */
const NENHUMA: readonly CredencialDoTotem[] = []

/** As credenciais de fornecedores desta casa. Sem rede valem as de antes; a um tablet recusado, nenhuma. */
export function useFornecedoresDoTotem(temCasa: boolean): Pacote {
  const [pacote, setPacote] = useState<Pacote>({ credenciais: NENHUMA, totem: null })
  useEffect(() => {
    if (!temCasa) return
    let [saiu, respondeuEm] = [false, 0]
    const buscar = async () => {
      try {
        const { credenciais, localId, dispositivoId, totemNome } = await terceirosTotem({})
        if (saiu) return
        respondeuEm = Date.now()
        const totem = { localId, dispositivoId, nome: totemNome || 'totem' }
        setPacote({ credenciais: credenciais.length ? credenciais : NENHUMA, totem })
      } catch (erro) {
        if (saiu) return
        console.warn('pacote de fornecedores do totem não veio (tento de novo em 5 min):', erro)
        // Zero means nothing has arrived in this run of the effect, so there is nothing to expire.
        const venceu = respondeuEm > 0 && Date.now() - respondeuEm > VALEM_MS
        if (venceu || RECUSADO.has(classeDoErro(erro) ?? '')) setPacote(antes => ({ ...antes, credenciais: NENHUMA }))
      }
    }
    void buscar()
    const relogio = setInterval(() => void buscar(), DE_NOVO_MS)
    return () => {
      // Clearing the interval can't stop a call already under way; this flag makes its late answer
      // be ignored.
      saiu = true
      clearInterval(relogio)
    }
  }, [temCasa])
  return pacote
}
