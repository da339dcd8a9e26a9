/*
 * Shows a short list of items to check at one post and opens a QR reader on request. The selection
 * is worked out from the assets on each render, and a scanned text becomes a label, is judged
 * against the post and goes to the parent through aoLer. Nothing is saved here; the only state is
 * whether the reader is open.
 */
import { ScanLine } from 'lucide-react'
import { useState } from 'react'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { Botao } from '@/data/ui/pagina/Botao'
import { lerEtiqueta } from '../bens/codigos'
import type { Ativo } from '../tipos'
import { conferirEtiquetaNoPosto, type EtiquetaNoPosto, selecaoDaConferencia } from './conferenciaNoPosto'

interface Props {
  ativos: readonly Ativo[]
  postoId: string
  aoLer: (lida: EtiquetaNoPosto) => void
}

/** Para quem passa pelo posto sem tempo de o conferir inteiro: os poucos bens que ninguém vê há mais tempo. */
export function ConferenciaDoPosto({ ativos, postoId, aoLer }: Props) {
  const [lendo, setLendo] = useState(false)
  // With no items selected, only the sentence in chamada appears, without the button that opens
  // the reader.
  const { itens, chamada } = selecaoDaConferencia(ativos, postoId, Date.now())
  return (
    <section className="flex flex-col gap-2">
      <p className="text-sm font-medium text-slate-900">{chamada}</p>
      {itens.length > 0 && (
        <>
          <ul className="text-sm text-slate-700">
            {itens.map(({ id, patrimonio, categoria }) => (
              <li key={id}>
                {patrimonio} · {categoria}
              </li>
            ))}
          </ul>
          <Botao
            variante="secundario"
            className="self-start max-sm:min-h-11"
            icone={<ScanLine aria-hidden size={16} />}
            onClick={() => setLendo(true)}
          >
            Ler uma etiqueta
          </Botao>
        </>
      )}
      {lendo && (
        <LeitorQR
          titulo="Aponte para a etiqueta do bem"
          aoFechar={() => setLendo(false)}
          aoLer={texto => {
            // Closing the reader first means one label per opening; the next scan needs another
            // press of the button.
            setLendo(false)
            // The label is judged against all the assets received, not just the few listed above.
            aoLer(conferirEtiquetaNoPosto(lerEtiqueta(texto), ativos, postoId))
          }}
        />
      )}
    </section>
  )
}
