/*
 * Shows how many fields each person has across the envelope, next to the colour used for that
 * person on the page. It also points out who has fields but none for a signature.
 */
import { pluralizar } from '@/data/texto/basico'
import { nomeDe } from '../envelope/situacao'
import type { CampoDeAssinatura } from '../tipos'
import type { PessoaDoEditor } from './CaixaDoCampo'
import { corDaPessoa } from './gestosDoCampo'

interface Props {
  campos: readonly CampoDeAssinatura[]
  pessoas: readonly PessoaDoEditor[]
  posicoes: ReadonlyMap<string, number>
}

/**
 * Hidden from screen readers, since the name beside it already says who it is.
 */
export const CorDaPessoa = ({ posicao }: { posicao: number }) => (
  <span
    aria-hidden
    className="inline-block size-2.5 shrink-0 rounded-full"
    style={{ background: corDaPessoa(posicao).borda }}
  />
)

export function LegendaDosCampos({ campos, pessoas, posicoes }: Props) {
  if (!campos.length) return null
  return (
    <ul aria-label="Campos de cada pessoa" className="flex flex-wrap gap-x-5 gap-y-1.5 text-sm text-slate-700">
      {pessoas.map(pessoa => {
        const dela = campos.filter(({ signatarioId }) => signatarioId === pessoa.id)
        // every is true for an empty list, so the length test comes first: a person with no fields
        // shows a count of zero and no warning.
        const semAssinatura = dela.length > 0 && dela.every(({ tipo }) => tipo !== 'assinatura')
        return (
          <li key={pessoa.id} className="flex min-w-0 items-baseline gap-1.5">
            <CorDaPessoa posicao={posicoes.get(pessoa.id) ?? 0} />
            <span className="min-w-0 break-words">
              <span className="font-medium text-slate-900">{nomeDe(pessoa)}</span>{' '}
              {pluralizar(dela.length, 'campo', 'campos')}
              {semAssinatura && <span className="text-amber-800"> · sem campo de assinatura</span>}
            </span>
          </li>
        )
      })}
    </ul>
  )
}
