/*
 * Draws the date fields of a change; the caller holds the values and receives only the edited date
 * in each `mudar` call.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'

export interface Datas {
  aPartirDe: Dia
  dtEf: Dia
}

interface Props {
  datas: Datas
  /**
   * Hiding the second field does not clear `dtEf`, which stays in `datas` as it was.
   */
  comEfeitoRetroativo: boolean
  mudar: (datas: Partial<Datas>) => void
}

export const DatasDaMudanca = ({ datas, comEfeitoRetroativo, mudar }: Props) => (
  <>
    <CampoForm label="Vale a partir de" required>
      <CampoData value={datas.aPartirDe} max={hoje()} aoMudar={aPartirDe => mudar({ aPartirDe })} />
    </CampoForm>
    {comEfeitoRetroativo && (
      <CampoForm label="Efeito retroativo desde" hint="Só se o salário novo é devido desde antes.">
        <CampoData value={datas.dtEf} aoMudar={dtEf => mudar({ dtEf })} />
      </CampoForm>
    )}
  </>
)
