/*
 * Lets someone find a person by name or CPF and hands the chosen one to the parent. Each change of
 * the term waits a short pause, asks the server, and stores the answer with the term it was asked
 * for. Comparing that term with the one in the box tells whether the list is current. The window
 * doesn't close itself on a choice; the parent does that.
 */
import { useEffect, useState } from 'react'
import { Janela } from '@/data/ui/janelas/Janela'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { eventosAcao } from './eventosAcao'
import { fraseDoServidor } from './fraseDoServidor'
import type { PessoaDoCampo, RespostaDoCampo } from './servidor/eventosAcao.funcao'

const PAUSA_MS = 250

interface Props {
  titulo: string
  aoEscolher: (pessoa: PessoaDoCampo) => void
  aoFechar: () => void
}

interface Busca extends Pick<RespostaDoCampo, 'prestadores' | 'total'> {
  /**
   * The term this answer belongs to, whether it brought people or an error.
   */
  de: string
  erro?: string
}

export function EscolherPrestador({ titulo, aoEscolher, aoFechar }: Props) {
  const [termo, setTermo] = useState('')
  const [lido, setLido] = useState<Busca | null>(null)
  useEffect(() => {
    // Clearing the timer can't recall a request already sent. If "an" is still on its way when the
    // box says "ana", this flag drops the late answer instead of letting it replace the newer one.
    let vale = true
    const espera = setTimeout(async () => {
      // A failure becomes a plain value with erro, so it is stored by the same path as a good
      // answer and ends the searching state too.
      const achado = await eventosAcao({ acao: 'prestadores', termo }).catch(erro => ({
        erro: fraseDoServidor(erro, 'Não consegui buscar agora. Tente de novo.'),
      }))
      if (vale) setLido({ ...achado, de: termo })
    }, PAUSA_MS)
    return () => {
      vale = false
      clearTimeout(espera)
    }
  }, [termo])

  // Before the first answer lido is null, and undefined differs even from the empty term, so the
  // window opens as searching.
  const procurando = lido?.de !== termo
  // The defaults cover both no answer yet and a failed one, which carries no list. During a new
  // search the previous people stay on screen.
  const { prestadores = [], total = 0, erro } = lido ?? {}
  return (
    <Janela open title={titulo} aoFechar={aoFechar}>
      <CaixaDeBusca valor={termo} aoMudar={setTermo} placeholder="Nome ou CPF" />
      <div role="status" className="my-2 text-sm text-slate-600">
        {procurando ? (
          'procurando…'
        ) : erro ? (
          erro
        ) : !prestadores.length ? (
          termo.trim() ? (
            <>
              Ninguém com <b>{termo.trim()}</b> no nome ou no CPF.
            </>
          ) : (
            'Nenhuma pessoa no cadastro.'
          )
        ) : (
          total > prestadores.length && `mostrando ${prestadores.length} de ${total} — digite mais para afinar`
        )}
      </div>
      <ul className="divide-y divide-slate-200">
        {prestadores.map(pessoa => (
          <li key={pessoa.id}>
            <button type="button" className="alvo w-full py-3 text-left" onClick={() => aoEscolher(pessoa)}>
              <span className="block font-medium text-slate-900">{pessoa.nome}</span>
              <span className="text-sm text-slate-600">
                {pessoa.funcao || 'sem função definida'}
                {!pessoa.temRosto && <span className="text-amber-700"> · sem rosto cadastrado</span>}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Janela>
  )
}
