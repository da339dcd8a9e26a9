/*
 * Turns each entry of CAIXAS_DE_ENCARGOS into a collapsible box of charge percentages. The rows
 * shown and the total in the header come from the same filtered list, and an edit hands back the
 * whole encargos object with one id replaced.
 */
import type { EncargosSociais } from '@/folha/parametros/formacaoDoPreco'
import {
  CAIXAS_DE_ENCARGOS,
  caixaRecolhida,
  linhasDoGrupo,
  type SituacaoDosEncargos,
  somaDosPct,
} from '../encargosGrupos'
import { GrupoDeEncargos } from './GrupoDeEncargos'

interface Props {
  encargos: EncargosSociais
  situacao: SituacaoDosEncargos
  aoMudar: (encargos: EncargosSociais) => void
}

/** Todas as caixas de encargos, para a planilha e para os parâmetros comerciais. */
export const CamposDosEncargos = ({ encargos, situacao, aoMudar }: Props) =>
  CAIXAS_DE_ENCARGOS.map(caixa => {
    // Rows are fetched by group but a box names its own ids, so this set keeps rows outside the
    // box from being shown or summed.
    const ids = new Set(caixa.linhas.map(({ id }) => id))
    const linhas = linhasDoGrupo(caixa.grupo, encargos, situacao).filter(({ id }) => ids.has(id))
    return (
      <GrupoDeEncargos
        key={caixa.titulo}
        titulo={caixa.titulo}
        natureza={caixa.natureza}
        linhas={linhas}
        pct={somaDosPct(linhas)}
        desabilitado={!caixaRecolhida(caixa, situacao)}
        aoMudar={(id, pct) => aoMudar({ ...encargos, [id]: pct })}
      />
    )
  })
