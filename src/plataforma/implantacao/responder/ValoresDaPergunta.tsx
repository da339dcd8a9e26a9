/*
 * Draws the fields of one set of values, hiding those that campoVisivel rules out for the values
 * as they are now, so an answer can make other fields appear or go. Each edit sends up a whole new
 * set, never a change in place.
 */
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { ErroDaResposta } from '../respostas'
import type { CampoDaPergunta, Valores } from '../tipos'
import { campoVisivel } from '../valoresDosCampos'
import { CampoDaImplantacao, type OQueSeEscolhe } from './CampoDaImplantacao'

interface Props {
  campos: readonly CampoDaPergunta[]
  valores: Valores<string>
  /** Só os deste conjunto de valores. */
  erros: readonly ErroDaResposta[]
  escolhas: OQueSeEscolhe
  aoMudar: (valores: Valores<string>) => void
  aoSair: () => void
}

export const ValoresDaPergunta = ({ campos, valores, erros, escolhas, aoMudar, aoSair }: Props) => (
  <GradeDoFormulario>
    {campos
      .filter(campo => campoVisivel(campo, valores))
      .map(campo => (
        <CampoDaImplantacao
          key={campo.id}
          campo={campo}
          valor={valores[campo.id] ?? ''}
          erro={erros.find(erro => erro.campo === campo.id)?.mensagem}
          escolhas={escolhas}
          aoMudar={valor => {
            // A cleared field loses its key instead of keeping an empty string: from { a: '1', b:
            // '2' }, clearing b gives { a: '1' }.
            const { [campo.id]: _, ...outros } = valores
            aoMudar(valor ? { ...outros, [campo.id]: valor } : outros)
          }}
          aoSair={aoSair}
        />
      ))}
  </GradeDoFormulario>
)
