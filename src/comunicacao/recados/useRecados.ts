import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { useCollection } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { marcarLidas } from '@/rondas/equipe/mandarMensagem'
import type { MensagemDeCampo } from '@/rondas/tipos'
import { useAuth } from '@/sessao/contexto'
import { MAXIMO_POR_LER, outroLado } from './resumirConversa'
import type { LadoDoRecado } from './tipos'

const POR_VEZ = 100

/** `saindo`: escrita neste aparelho, e que o servidor ainda não tem. */
export type Recado = MensagemDeCampo & { saindo: boolean }

interface Lidos {
  de: string
  recados: Recado[]
  erro: Error | null
}

/** As últimas mensagens da conversa de uma pessoa, da mais antiga para a mais nova. */
export function useRecados(threadUid: string) {
  const { ator } = useAuth()
  const [quantas, setQuantas] = useState(POR_VEZ)
  const [lidos, setLidos] = useState<Lidos | null>(null)
  useEffect(() => {
    if (!ator || !threadUid) return
    const daPessoa = [onde('threadUid', '==', threadUid), ordenarPor('em', 'desc'), limitar(quantas)]
    return escutar(consultaDaPessoa(ator, 'mensagens', ...daPessoa), {
      next: ({ docs }) => {
        const recados = docs.map(doc => ({
          ...doc.data<MensagemDeCampo>(),
          id: doc.id,
          saindo: doc.temPendencias,
        }))
        setLidos({ de: threadUid, recados: recados.reverse(), erro: null })
      },
      error: erro => setLidos({ de: threadUid, recados: [], erro }),
    })
  }, [ator, threadUid, quantas])
  const atuais = lidos?.de === threadUid ? lidos : null
  return {
    recados: atuais?.recados ?? [],
    carregando: !atuais,
    erro: atuais?.erro ?? null,
    aoPedirMais: atuais && atuais.recados.length >= quantas ? () => setQuantas(quantas + POR_VEZ) : undefined,
  }
}

/** Quem abre a conversa leu o que o outro lado escreveu, e o que chegar enquanto a tem à frente. */
export function useLeituraDosRecados(threadUid: string, lado: LadoDoRecado) {
  const { data: porLer } = useCollection(
    'mensagens',
    onde('threadUid', '==', threadUid),
    onde('origem', '==', outroLado(lado)),
    onde('lidaEm', '==', null),
    limitar(MAXIMO_POR_LER),
  )
  const deQuem = useMemo(() => porLer.filter(mensagem => mensagem.threadUid === threadUid), [porLer, threadUid])
  useEffect(() => {
    if (!deQuem.length) return
    const ler = () => {
      if (document.visibilityState === 'visible')
        marcarLidas(deQuem, lado).catch(erro => console.info('mensagens por ler:', erro))
    }
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [deQuem, lado])
}
