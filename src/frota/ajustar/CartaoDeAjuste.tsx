/*
 * Frames one settings section: a title, a supporting text, the fields passed as children and, for
 * an Admin, the save bar. The fields sit in a fieldset that is disabled for anyone else, so the
 * same card serves both for reading and for editing.
 */
import type { ReactNode } from 'react'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'

interface Props {
  titulo: string
  apoio: ReactNode
  mudou: boolean
  salvando: boolean
  aoSalvar: () => void
  aoDescartar: () => void
  children: ReactNode
}

/** Só o Administrador muda as regras da frota; os outros as leem. */
export function CartaoDeAjuste({ titulo, apoio, children, ...barra }: Props) {
  const { ator } = useAuth()
  // With no ator in the session this is false, and the card falls back to read-only.
  const podeGravar = !!ator && temPapel(ator, 'Admin')
  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">{titulo}</h3>
        <p className="mt-0.5 max-w-3xl text-sm text-slate-600">{apoio}</p>
      </div>
      <fieldset disabled={!podeGravar} className="flex min-w-0 flex-col gap-4">
        {children}
      </fieldset>
      {podeGravar && <BarraDeSalvar rotulo="Salvar" podeGravar {...barra} />}
    </SecaoDaPagina>
  )
}
