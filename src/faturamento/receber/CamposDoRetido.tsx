/*
 * Renders one money field for each tax in IMPOSTOS and a last one for the INSS base, with no state
 * of its own. Each edit hands the caller a full copy of valores with one key replaced.
 */
import { TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { IMPOSTOS, type ValoresRetidos } from './retencoesInformadas'

export const CamposDoRetido = ({
  valores,
  mudar,
}: {
  valores: ValoresRetidos
  mudar: (novos: ValoresRetidos) => void
}) => (
  <GradeDoFormulario minimo="8rem">
    {[...IMPOSTOS, 'baseInss' as const].map(id => (
      <CampoForm key={id} label={id === 'baseInss' ? 'Base do INSS' : TRIBUTOS_RETIDOS[id].rotulo}>
        <CampoDinheiro valueCents={valores[id]} aoMudar={centavos => mudar({ ...valores, [id]: centavos })} />
      </CampoForm>
    ))}
  </GradeDoFormulario>
)
