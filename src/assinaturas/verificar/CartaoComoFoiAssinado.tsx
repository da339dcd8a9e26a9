/*
 * Shows in words how a document was signed, as a title, a numbered list of layers and a closing
 * legal line. The wording, the number of layers and their order come from comoFoiAssinado; here
 * they are only laid out, so a change of text belongs there.
 */
import { ShieldCheck } from 'lucide-react'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { DocumentoConferido } from '../contratos'
import type { RespostaDoSignatario } from '../tipos'
import { comoFoiAssinado } from './comoFoiAssinado'

interface Props extends Pick<DocumentoConferido, 'lacre' | 'situacao' | 'digital'> {
  /**
   * A null is a person who has not answered yet, and a single one keeps the text from saying that
   * everybody signed.
   */
  respostas: (RespostaDoSignatario | null)[]
}

export function CartaoComoFoiAssinado({ lacre, situacao, respostas, digital }: Props) {
  // The number beside each layer is its position in camadas, so a layer left out leaves no gap.
  const { titulo, camadas, baseLegal } = comoFoiAssinado(lacre, situacao, respostas, digital)
  return (
    <Cartao className="flex flex-col gap-3">
      <h2 className="flex items-center gap-2 font-semibold">
        <ShieldCheck aria-hidden size={20} className="shrink-0 text-slate-600" />
        {titulo}
      </h2>
      <ol className="flex flex-col gap-4">
        {camadas.map((camada, i) => (
          <li key={camada.titulo} className="flex gap-3">
            <span
              aria-hidden
              className="grid size-7 shrink-0 place-items-center rounded-full bg-slate-200 text-sm font-semibold"
            >
              {i + 1}
            </span>
            <div className="min-w-0">
              <p className="font-semibold">{camada.titulo}</p>
              <p className="text-slate-700">{camada.texto}</p>
            </div>
          </li>
        ))}
      </ol>
      <p className="border-t border-slate-200 pt-3 text-sm text-slate-600">{baseLegal}</p>
    </Cartao>
  )
}
