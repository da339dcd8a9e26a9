/*
 * Sends a batch of espelhos for signature and keeps the outcome of each person for the screen.
 * Every send reads the person's month, creates the envelope and records a result, while the
 * long-job hook supplies progress and stopping. The closing notice sums up what was done, even
 * after a partial run.
 */
import { useState } from 'react'
import { emFatias } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import type { PessoaDoEspelho } from '../linhasDoEspelho'
import { type EspelhosDoMes, lerEspelhoDaPessoa } from '../useEspelhosDoMes'
import { avisoDoEnvio, type DesfechoDoEspelho, enviarEspelho, falhaDoEnvio } from './enviarEspelho'
import { nomeNaPrevia } from './previaDoEnvio'
import type { OpcoesDoEnvio } from './rascunhoDoEspelho'

type Enviado = DesfechoDoEspelho & { id: string; nome: string }

/** Um envelope depois do outro. Parar vale entre dois deles: o que já foi, foi. */
export function useEnvioDoMes() {
  const { orgId, uid } = useAuth()
  const notificar = useToast()
  const { andamento, rodar, parar } = useTrabalhoLongo()
  const [enviados, setEnviados] = useState<Enviado[]>([])

  async function enviar(pessoas: readonly PessoaDoEspelho[], espelhos: EspelhosDoMes, opcoes: OpcoesDoEnvio) {
    if (!orgId || !uid) return notificar('Sessão sem ambiente — entre de novo.', 'error')
    const feitos: Enviado[] = []
    const enviarUm = async (pessoa: PessoaDoEspelho) => {
      // The catch covers both the reading and the sending, so one person's failure becomes an
      // outcome and the batch moves on.
      const desfecho = await lerEspelhoDaPessoa(pessoa.ficha, espelhos)
        .then(espelho => enviarEspelho(espelho, orgId, uid, opcoes))
        .catch(falhaDoEnvio)
      feitos.push({ ...nomeNaPrevia(pessoa), ...desfecho })
      // A fresh copy is needed: React skips the render when it gets the same array back.
      setEnviados([...feitos])
    }
    setEnviados([])
    await rodar(acompanhamento => emFatias(pessoas, enviarUm, acompanhamento))
    notificar(...avisoDoEnvio(feitos))
  }

  return { enviar, parar, andamento, enviados }
}
