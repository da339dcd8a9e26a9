/*
 * Shows the offered signing methods as radio cards and reports the one picked through aoEscolher.
 * It keeps no choice of its own: a card looks selected only once the parent passes the new value
 * back in escolhido.
 */
import { BadgeCheck, Landmark, PenLine } from 'lucide-react'
import { useId } from 'react'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { MetodoDeAssinatura } from '../tipos'
import { TEXTOS_DO_METODO } from './metodos'

/**
 * Needs a key for each MetodoDeAssinatura, because the component indexes it by method and renders
 * the result as an element.
 */
const ICONES = { codigo: PenLine, certificado: BadgeCheck, govbr: Landmark }

interface Props {
  metodos: readonly MetodoDeAssinatura[]
  escolhido: MetodoDeAssinatura
  cor: string
  aoEscolher: (metodo: MetodoDeAssinatura) => void
}

export function EscolhaDoMetodo({ metodos, escolhido, cor, aoEscolher }: Props) {
  // Gives the radios a name unique to this instance, so the browser treats them as one group.
  const grupo = useId()
  return (
    <Cartao className="flex flex-col gap-3">
      <h2 className="font-semibold">Como você vai assinar?</h2>
      <div role="radiogroup" aria-label="Como você vai assinar" className="flex flex-col gap-2">
        {metodos.map(metodo => {
          const Icone = ICONES[metodo]
          const { nome, ajuda } = TEXTOS_DO_METODO[metodo]
          const eEste = metodo === escolhido
          // The radio is visually hidden but still focusable; the label takes the click and shows
          // focus and selection.
          return (
            <label
              key={metodo}
              className="flex cursor-pointer items-start gap-3 rounded-lg border-2 border-slate-200 p-3 focus-within:outline-2 focus-within:outline-slate-500"
              style={eEste ? { borderColor: cor } : undefined}
            >
              <input
                type="radio"
                name={grupo}
                checked={eEste}
                onChange={() => aoEscolher(metodo)}
                className="sr-only"
              />
              <Icone aria-hidden size={22} className="mt-0.5 shrink-0" style={eEste ? { color: cor } : undefined} />
              <span className="min-w-0">
                <span className="block font-semibold">{nome}</span>
                <span className="text-slate-700">{ajuda}</span>
              </span>
            </label>
          )
        })}
      </div>
    </Cartao>
  )
}
