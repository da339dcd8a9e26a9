import { GradeDoFormulario, SecaoDoFormulario } from '../../data/ui/formulario/secoes'
import { SecaoDaPagina } from '../../data/ui/pagina/Pagina'
import { DiaDaFicha } from './campos'
import type { PropsDaAba } from './contrato'

export const AbaContrato = ({ ficha }: PropsDaAba) => (
  <SecaoDaPagina>
    <fieldset disabled={!ficha.pode.editar}>
      <SecaoDoFormulario id="contrato" titulo="Contrato">
        <GradeDoFormulario>
          <DiaDaFicha ficha={ficha} campo="admissao" rotulo="Admissão" />
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </fieldset>
  </SecaoDaPagina>
)
