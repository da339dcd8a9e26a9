/*
 * Draws a titled, counted and scrollable list of people, each with one line of explanation under
 * the name.
 */
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  titulo: string
  /**
   * motivo wins when both texts are present. Names may repeat, so the rows use their position as
   * key.
   */
  pessoas: readonly { funcionarioNome: string; motivo?: string; resumo?: string }[]
  grave?: boolean
}

/** Uma das listas de uma prévia: quem muda, quem fica de fora, quem a lei barra. */
export function PessoasDoLote({ titulo, pessoas, grave }: Props) {
  // An empty list renders nothing, which lets callers place the component without testing the
  // length first.
  if (!pessoas.length) return null
  return (
    <section aria-label={titulo} className="text-sm">
      <h3 className={juntarClasses('mb-1 font-semibold', grave ? 'text-red-800' : 'text-slate-900')}>
        {titulo} ({pessoas.length})
      </h3>
      <ul className="max-h-64 divide-y divide-slate-100 overflow-y-auto rounded-md border border-slate-200 px-3">
        {pessoas.map(({ funcionarioNome, motivo, resumo }, i) => (
          <li key={i} className="py-1.5">
            <span className="block font-medium text-slate-900">{funcionarioNome}</span>
            <span className="block text-xs leading-4 text-slate-600">{motivo ?? resumo}</span>
          </li>
        ))}
      </ul>
    </section>
  )
}
