import { useId } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NOMES_DAS_CATEGORIAS } from '../categorias'

interface Props {
  label: string
  hint?: string
  value: string
  aoMudar: (categoria: string) => void
}

/** Texto livre, com as categorias que o sistema conhece como sugestão. */
export function CampoDeCategoria({ label, hint, value, aoMudar }: Props) {
  const lista = useId()
  return (
    <>
      <CampoForm label={label} hint={hint}>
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
