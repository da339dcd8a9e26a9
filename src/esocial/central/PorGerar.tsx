import type { EventoPorGerar } from '../porGerar'
import { rotuloDoEvento } from '../vocabulario'
import { LinkDeCorrecao } from './LinkDeCorrecao'
import { useAosPoucos } from './pecas'

/** O que falta a cada um, ao lado do lugar em que se corrige. O rascunho nasce sozinho quando nada faltar. */
export function ListaDoPorGerar({ eventos, semNome }: { eventos: readonly EventoPorGerar[]; semNome?: boolean }) {
  const { aVista, mostrarMais } = useAosPoucos(eventos)
  return (
    <ul className="divide-y divide-slate-100 text-sm">
      {aVista.map(({ id, codigo, rotulo, faltas }) => (
        <li key={id} className="flex flex-col gap-1 py-2">
          <p className="flex flex-wrap gap-x-2">
            {!semNome && <span className="font-medium text-slate-900">{rotulo || '—'}</span>}
            <span className="text-slate-600">{rotuloDoEvento(codigo)}</span>
          </p>
          <ul className="flex flex-col gap-0.5 text-slate-800">
            {faltas.map(({ chave, oQueFalta, onde }) => (
              <li key={chave} className="flex flex-wrap items-baseline gap-x-2">
                {oQueFalta} {onde && <LinkDeCorrecao atalho={onde} />}
              </li>
            ))}
          </ul>
        </li>
      ))}
      {mostrarMais}
    </ul>
  )
}
