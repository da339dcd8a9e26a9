import { useRef, useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { temServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { OrdemServico } from '../ordemDeServico'

/** O checklist como a pessoa o vê: quem marca um item atrás do outro não espera pela resposta de cada um. */
export function useConferencia({ id, checklist }: OrdemServico) {
  const notify = useToast()
  const [aCaminho, setACaminho] = useState<Readonly<Record<string, boolean>>>({})
  const gravacoes = useRef(new Set<Promise<void>>())

  async function marcar(itemId: string, feito: boolean) {
    setACaminho(antes => ({ ...antes, [itemId]: feito }))
    const marcada = checklist.map(item => (item.id === itemId ? { ...item, feito } : item))
    const gravacao = gravarEdicao('ordens_servico', id, { checklist }, { checklist: marcada })
    gravacoes.current.add(gravacao)
    try {
      await gravacao
    } catch (erro) {
      notify(mensagemDeErro(erro, 'marcar o item'), 'error')
    } finally {
      gravacoes.current.delete(gravacao)
      setACaminho(({ [itemId]: _, ...outros }) => outros)
    }
  }

  return {
    itens: checklist.map(item => ({ ...item, feito: aCaminho[item.id] ?? item.feito })),
    marcar,
    /** Volta quando o servidor já sabe do que se marcou: sem isso, ele recusaria a entrega. */
    async assentar() {
      if (gravacoes.current.size && temServidor()) await gravarComPendencia(Promise.allSettled(gravacoes.current))
    },
  }
}

export type ConferenciaDaOrdem = ReturnType<typeof useConferencia>
