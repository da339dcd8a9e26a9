/*
 * Lists aulas as cards that open in a new tab, each with its cover, its summary and how much of it
 * has been watched. The cards keep the order received. Trail pages and module pages share this
 * list, and the optional flags adapt it to each.
 */
import { CircleCheck } from 'lucide-react'
import { enderecoDaAula } from '../aulas/enderecos'
import { midiaDaAula } from '../aulas/midiaDaAula'
import { duracaoEmTexto, type ProgressoDasAulas, progressoDaAula, segundosDaAula } from '../aulas/progressoDasAulas'
import type { Aula } from '../tipos'
import { BarraDeProgresso } from './BarraDeProgresso'

interface PropsDaLista {
  aulas: readonly Aula[]
  empresa: string
  progresso: ProgressoDasAulas
  /**
   * Puts the position before the title, counting from 1: the item at index 0 gets '1. '.
   */
  numerada?: boolean
  rotulo: string
  /** Sem dizer para quem é cada aula. */
  semPara?: boolean
}

export const ListaDeAulas = ({ aulas, empresa, progresso, numerada, rotulo, semPara }: PropsDaLista) => (
  <ol aria-label={rotulo} className="flex flex-col gap-2">
    {aulas.map((aula, i) => {
      // The cover loads lazily; its width and height tell the browser the 480 by 300 proportion
      // beforehand, so the list does not jump when it arrives.
      const midia = midiaDaAula(aula)
      // A finished aula reads 'concluída' whatever its pct. One under way with pct 40 reads '40%
      // visto' and is the only case with a bar; an untouched one gets neither.
      const { pct, comecou, concluida } = progressoDaAula(midia, progresso)
      return (
        <li key={aula.id}>
          <a
            href={enderecoDaAula(aula, progresso, empresa)}
            target="_blank"
            rel="noreferrer"
            className="cartao flex gap-3.5 p-3 transition-colors hover:border-slate-300 hover:bg-slate-50"
          >
            <img
              src={midia.capa}
              alt=""
              width={480}
              height={300}
              loading="lazy"
              className="h-auto w-28 shrink-0 self-start rounded-sm border border-slate-200 max-sm:w-20"
            />
            <span className="min-w-0 flex-1">
              <span className="block font-medium text-slate-900">
                {numerada && `${i + 1}. `}
                {aula.titulo}
                <span className="sr-only"> (abre em nova aba)</span>
              </span>
              <span className="block text-slate-600">{aula.resumo}</span>
              <span className="mt-1 flex flex-wrap items-center gap-x-1.5 text-xs text-slate-600">
                {concluida && <CircleCheck aria-hidden size={14} className="text-emerald-600" />}
                {[
                  duracaoEmTexto(segundosDaAula(aula)),
                  !semPara && aula.para,
                  concluida ? 'concluída' : comecou && `${pct}% visto`,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
              {comecou && !concluida && <BarraDeProgresso rotulo={`Aula ${aula.titulo}: ${pct}%`} pct={pct} />}
            </span>
          </a>
        </li>
      )
    })}
  </ol>
)
