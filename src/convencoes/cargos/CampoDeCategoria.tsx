/*
 * Renders a labelled text field tied to a native `datalist`, so a category can be picked from the
 * suggestions or typed freely.
 */
import { type ReactNode, useId } from 'react'
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface Props {
  label: string
  hint?: string
  required?: boolean
  error?: ReactNode
  value: string
  aoMudar: (categoria: string) => void
}

/** Texto livre, com as categorias que o sistema conhece como sugestão. */
export function CampoDeCategoria({ value, aoMudar, ...campo }: Props) {
  // The id is unique per instance: the function window shows several of these fields at once, and
  // each input must point at its own list.
  const lista = useId()
  return (
    <>
      <CampoForm {...campo}>
        <CampoTexto value={value} placeholder="Ex.: Vigilância patrimonial" list={lista} aoMudar={aoMudar} />
      </CampoForm>
      <datalist id={lista}>
        {Object.values(NOMES_DAS_CATEGORIAS).map(nome => (
          <option key={nome} value={nome} />
        ))}
      </datalist>
    </>
  )
}
