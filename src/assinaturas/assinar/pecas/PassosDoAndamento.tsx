import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { corPadrao } from './cor'

interface Props {
  /** A partir de 1; depois do último, está tudo feito. */
  atual: number
  cor?: string
  passos: readonly string[]
}

export function PassosDoAndamento({ atual, cor = corPadrao, passos }: Props) {
  if (atual < 1) return null
  const nome = passos[atual - 1]
  return (
    <nav aria-label="Andamento">
      <p className="sr-only">{nome ? `Passo ${atual} de ${passos.length}: ${nome}` : 'Todos os passos concluídos'}</p>
      <ol aria-hidden className="flex gap-2">
        {passos.map((passo, i) => {
          const feito = i + 1 < atual
          const eEste = i + 1 === atual
          return (
            <li key={passo} className="min-w-0 flex-1">
              <span
                className={juntarClasses('block h-1.5 rounded-full', !feito && !eEste && 'bg-slate-300')}
                style={feito || eEste ? { backgroundColor: cor, opacity: feito ? 0.55 : 1 } : undefined}
              />
              <span
                className={juntarClasses(
                  'mt-1 flex items-center gap-1 text-sm',
                  eEste ? 'font-bold text-slate-900' : 'text-slate-600',
                )}
              >
                {feito ? <Check size={14} className="shrink-0" /> : <span>{i + 1}</span>}
                <span className="truncate">{passo}</span>
              </span>
            </li>
          )
        })}
      </ol>
    </nav>
  )
}
