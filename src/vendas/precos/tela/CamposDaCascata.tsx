/*
 * Draws the percentages that go on top of cost, in one of two modes chosen by whether taxaUnicaPct
 * is null: a field for each label in ROTULOS_DA_CASCATA, or a single field. It keeps no state of
 * its own, so each edit leaves through mudar as a partial change and the next props decide which
 * mode shows.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { comCasas } from '@/faturamento/tributos/parametrosDosTributos'
import type { Cascata } from '@/folha/parametros/formacaoDoPreco'
import { ROTULOS_DA_CASCATA } from '../encargosGrupos'

/**
 * Key order in ROTULOS_DA_CASCATA is the field order on screen; the cast is needed because
 * Object.keys returns plain strings.
 */
const PARTES = Object.keys(ROTULOS_DA_CASCATA) as (keyof Cascata)[]

interface Props {
  cascata: Cascata
  /**
   * Null means the single rate is off. Zero is a rate in force, so the mode is tested against null
   * and not by truthiness.
   */
  taxaUnicaPct: number | null
  /**
   * Carries just the key that changed. Ticking the box with administracao 5 and lucro 10 sends
   * taxaUnicaPct 15; unticking sends null and no cascata.
   */
  mudar: (mudanca: { cascata?: Cascata; taxaUnicaPct?: number | null }) => void
}

/** O que se soma ao custo antes dos tributos: administração e lucro, ou uma taxa só. */
export const CamposDaCascata = ({ cascata, taxaUnicaPct, mudar }: Props) => (
  <GradeDoFormulario>
    <LinhaDeMarcar
      className={CAMPO_INTEIRO}
      checked={taxaUnicaPct !== null}
      aoMudar={unica => mudar({ taxaUnicaPct: unica ? comCasas(cascata.administracao + cascata.lucro, 2) : null })}
      detalhe="Um percentual só sobre o custo, no lugar da administração e do lucro."
    >
      Usar uma taxa única
    </LinhaDeMarcar>
    {taxaUnicaPct === null ? (
      PARTES.map(parte => (
        <CampoForm key={parte} label={ROTULOS_DA_CASCATA[parte]}>
          <CampoPercentual value={cascata[parte]} aoMudar={pct => mudar({ cascata: { ...cascata, [parte]: pct } })} />
        </CampoForm>
      ))
    ) : (
      <CampoForm label="Taxa única">
        <CampoPercentual value={taxaUnicaPct} aoMudar={pct => mudar({ taxaUnicaPct: pct })} />
      </CampoForm>
    )}
  </GradeDoFormulario>
)
