import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { IMPOSTOS, IMPOSTOS_RETIDOS, type ValoresRetidos } from './retencoesInformadas'

const ROTULOS = { ...IMPOSTOS_RETIDOS, baseInss: 'Base do INSS' }

export const CamposDoRetido = ({
  valores,
  mudar,
}: {
  valores: ValoresRetidos
  mudar: (novos: ValoresRetidos) => void
}) => (
  <GradeDoFormulario minimo="8rem">
    {[...IMPOSTOS, 'baseInss' as const].map(id => (
      <CampoForm key={id} label={ROTULOS[id]}>
        <CampoDinheiro valueCents={valores[id]} onChangeCents={centavos => mudar({ ...valores, [id]: centavos })} />
      </CampoForm>
    ))}
  </GradeDoFormulario>
)
