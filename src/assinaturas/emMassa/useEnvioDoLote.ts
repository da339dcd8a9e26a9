/*
 * Runs the sending of a batch and keeps what the screen shows of it: results so far, current
 * person and how many are left. Refused rows and people go into the results first, then the ready
 * ones are sent in turn and added as they finish. A person whose sending fails still counts as
 * done.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { emFatias } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'
import { enviarAUm, linhaRecusada, naoEnviado, type ResultadoDoLote } from './enviarLote'
import type { Lote } from './useLote'

/** Um documento depois do outro. Parar vale entre dois deles: o que já foi, foi. */
export function useEnvioDoLote() {
  const { orgId, uid } = useAuth()
  const { andamento, rodar, parar } = useTrabalhoLongo()
  const { gravar, gravando } = useGravacao()
  const [resultados, setResultados] = useState<ResultadoDoLote[]>([])
  const [atual, setAtual] = useState('')
  /** Quantos ficaram por enviar, quando se parou no meio. */
  const [porEnviar, setPorEnviar] = useState(0)

  const enviarLote = (
    lote: Lote['lote'],
    conferidos: readonly ConferenciaDoDestinatario[],
    linhasRecusadas: Lote['linhasRecusadas'],
  ) =>
    gravar(async () => {
      const prontos = conferidos.filter(({ ok }) => ok)
      // Leaves before touching the state, so earlier results stay when there is nobody to send to.
      if (!orgId || !uid || !prontos.length) return null
      const feitos = [...linhasRecusadas.map(linhaRecusada), ...conferidos.filter(({ ok }) => !ok).map(naoEnviado)]
      const recusados = feitos.length
      const enviarAoProximo = async (conferido: ConferenciaDoDestinatario) => {
        setAtual(conferido.rotulo)
        feitos.push(await enviarAUm(lote, conferido, { orgId, uid }))
        // A new array each time: feitos keeps being the same one, and React skips a state that
        // hasn't changed identity.
        setResultados([...feitos])
      }
      setPorEnviar(0)
      setResultados([...feitos])
      await rodar(acompanhamento => emFatias(prontos, enviarAoProximo, acompanhamento))
      // With 10 ready, 3 refused and a stop after 4, feitos has 7 and 10 - (7 - 3) leaves 6.
      setPorEnviar(prontos.length - (feitos.length - recusados))
      const enviados = feitos.filter(({ ok }) => ok).length
      return `${quantidadeComNome(enviados, 'documento enviado', 'documentos enviados')}.`
    }, 'enviar os documentos')

  return { enviarLote, parar, andamento, atual, enviando: gravando, resultados, porEnviar }
}
