/*
 * Labelled select for the company shown on the document, with an empty choice called Nenhuma; it
 * keeps no state and leaves the chosen id to the parent.
 */
import type { Empresa } from '@/cadastro/tipos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'

interface Props {
  /** As que estão em atividade. */
  empresas: readonly Empresa[]
  escolhida: string
  aoEscolher: (id: string) => void
}

export const EmpresaDoDocumento = ({ empresas, escolhida, aoEscolher }: Props) => (
  <CampoForm
    label="Empresa que aparece no documento"
    hint="Para quem não é colaborador; a do colaborador é a da ficha."
    className="max-w-md"
  >
    <Selecao ordenar vazio="Nenhuma" value={escolhida} opcoes={empresas} aoEscolher={aoEscolher} />
  </CampoForm>
)
