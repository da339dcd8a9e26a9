/*
 * Draws one day of one post as a clickable square. The cell is reduced to a mark, a text and a
 * colour, with the text going into the accessible label, while a separate summary with the numbers
 * becomes the tooltip. Dots and a dashed border are laid over that for holidays, no-shows and
 * people still to be published.
 */
import { Check, Minus } from 'lucide-react'
import { diaEMes } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import type { CelulaDoDia } from '../celulas'
import { faltaPublicar } from '../quadro'
import { NumeroDoDia, QUADRADO } from './Grade'

/**
 * The order of the checks decides what shows: open places win over cargos to check, and those win
 * over full cover. A cell with vagos 2 and conferirCargos set shows a red 2.
 */
function aparencia({ vagos, totalPrevisto, semExpediente, feriado, conferirCargos }: CelulaDoDia) {
  if (vagos)
    return { marca: vagos, texto: `${pluralizar(vagos, 'vaga', 'vagas')} a cobrir`, cor: 'bg-red-100 text-red-800' }
  if (conferirCargos) return { marca: '?', texto: 'Conferir os cargos', cor: 'bg-amber-100 text-amber-900' }
  if (totalPrevisto) return { marca: <Check size={15} />, texto: 'Tudo coberto', cor: 'bg-emerald-50 text-emerald-700' }
  const texto = semExpediente || feriado?.fecha ? 'Sem expediente' : 'Sem previsto'
  return { marca: <Minus size={13} />, texto, cor: 'bg-slate-50 text-slate-500' }
}

/**
 * A count of zero is falsy and drops out, while the ratio is a string and stays. With vagos 2, 1
 * of 3 present and nobody impeded, it reads "2 a cobrir · 1/3".
 */
function dica({ vagos, totalReal, totalPrevisto, pessoas }: CelulaDoDia): string {
  const impedidas = pessoas.filter(({ impedidaPor }) => impedidaPor).length
  return [
    vagos && `${vagos} a cobrir`,
    `${totalReal}/${totalPrevisto}`,
    impedidas && `${impedidas} com documento vencido`,
  ]
    .filter(Boolean)
    .join(' · ')
}

interface Props {
  celula: CelulaDoDia
  posto: string
  foraDoFiltro: boolean
  aoAbrir: () => void
}

export function QuadradoDaCelula({ celula, posto, foraDoFiltro, aoAbrir }: Props) {
  const { marca, texto, cor } = aparencia(celula)
  return (
    <button
      type="button"
      title={dica(celula)}
      aria-label={`${posto}, ${diaEMes(celula.data)}: ${texto}`}
      onClick={aoAbrir}
      className={juntarClasses(
        QUADRADO,
        cor,
        'hover:ring-2 hover:ring-marca-400',
        celula.pessoas.some(faltaPublicar) && 'border border-dashed border-slate-400',
        foraDoFiltro && 'opacity-25',
      )}
    >
      <NumeroDoDia dia={celula.data} />
      {marca}
      {celula.feriado && <span className="absolute top-1 right-1 size-1.5 rounded-full bg-indigo-500" />}
      {celula.pessoas.some(({ presenca }) => presenca === 'nao-apareceu') && (
        <span className="absolute top-1 left-1 size-1.5 rounded-full bg-red-600" />
      )}
    </button>
  )
}
