import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useEffect, useRef, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { useCollection } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useAuth } from '@/sessao/contexto'
import { marcarLidas } from './mandarMensagem'
import { MAXIMO_POR_LER, outroLado } from './resumirConversa'
import type { LadoDoRecado, MensagemDeCampo } from './tipos'

const POR_VEZ = 100
const NENHUM: never[] = []

/** `saindo`: escrita neste aparelho, e que o servidor ainda não tem. */
export type Recado = MensagemDeCampo & { saindo: boolean }

interface Lidos {
  recados: Recado[]
  erro: Error | null
}

/** As últimas mensagens da conversa de uma pessoa, da mais antiga para a mais nova. Outra pessoa é outra peça na tela. */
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
        setLidos({ recados: recados.reverse(), erro: null })
      },
      error: erro => setLidos({ recados: [], erro }),
    })
  }, [ator, threadUid, quantas])
  const recados = lidos?.recados ?? NENHUM
  return {
    recados,
    carregando: !lidos,
    erro: lidos?.erro ?? null,
    aoPedirMais: recados.length >= quantas ? () => setQuantas(quantas + POR_VEZ) : undefined,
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
  // A que o servidor recusa volta à lista: insistir nela não acabaria nunca.
  const marcadas = useRef(new Set<string>())
  useEffect(() => {
    if (!porLer.length) return
    const ler = () => {
      if (document.visibilityState !== 'visible') return
      for (const mensagem of porLer.filter(({ id }) => !marcadas.current.has(id))) {
        marcadas.current.add(mensagem.id)
        // Uma a uma: a que um colega acabou de ler é recusada, e levaria consigo as outras.
        marcarLidas([mensagem], lado).catch(erro => console.info('mensagem por ler:', erro))
      }
    }
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [porLer, lado])
}
