import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import type { Lotacao } from '../tipos'

export interface PropsDoFormulario {
  lotacao: Lotacao
  /** O dia da agenda em que o formulário foi aberto. */
  dia: Dia
  aoConcluir: () => void
  aoCancelar: () => void
}

type Props = Parameters<typeof RodapeDoFormulario>[0] & { erro: string | false | null }

export const PeDoFormulario = ({ erro, ...rodape }: Props) => (
  <>
    {erro && (
      <Aviso gravidade="impede" papel="alert">
        {erro}
      </Aviso>
    )}
    <div className="flex flex-wrap items-center justify-end gap-2">
      <RodapeDoFormulario {...rodape} />
    </div>
  </>
)
