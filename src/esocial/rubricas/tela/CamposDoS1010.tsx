/*
 * Form fields for the S-1010 data of a rubrica, plus a one-line summary of its incidences. The
 * fields hold no state: they show `dados` and report each choice through `mudar`, leaving the
 * caller to merge it. The natureza field stands apart so that it can also be used without the
 * others.
 */
import { CAMPOS_DE_INCIDENCIA, INCIDENCIAS } from '@/convencoes/rubricas/incidencias'
import { TIPOS_DE_RUBRICA } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { CamposDaRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { TABELA_03 } from '../tabela03'

/**
 * Puts the code in front of the text, so a pair like ['1', 'Texto'] is listed as "1 — Texto" while
 * the value stored is still '1'.
 */
const opcoes = (textos: [valor: string, texto: string][]) =>
  textos.map(([id, texto]) => ({ id, nome: `${id} — ${texto}` }))

/**
 * The Map leaves one option per code. When TABELA_03 repeats a code, the last entry decides the
 * name and whether "(encerrada)" is added.
 */
const NATUREZAS = opcoes([
  ...new Map(TABELA_03.map(({ codigo, nome, fim }) => [codigo, fim ? `${nome} (encerrada)` : nome])),
])

interface Props {
  dados: CamposDaRubrica
  erros?: ErrosPorCampo
  /**
   * Receives just the field that changed, not the whole record, so a caller that replaces its
   * state with it would lose the other fields.
   */
  mudar: (mudanca: CamposDaRubrica) => void
}

export const CampoDaNatureza = ({ dados, erros, mudar }: Props) => (
  <CampoForm label="Natureza" error={erros?.natRubr}>
    <Selecao
      buscar
      value={dados.natRubr ?? ''}
      aoEscolher={natRubr => mudar({ natRubr })}
      vazio="— escolha —"
      opcoes={NATUREZAS}
    />
  </CampoForm>
)

export const CamposDoS1010 = ({ dados, erros, mudar }: Props) => (
  <>
    <CampoDaNatureza dados={dados} erros={erros} mudar={mudar} />
    <CampoForm label="Tipo" error={erros?.tpRubr}>
      <Selecao
        value={dados.tpRubr ?? ''}
        aoEscolher={tpRubr => mudar({ tpRubr })}
        vazio="— escolha —"
        opcoes={opcoes(Object.entries(TIPOS_DE_RUBRICA))}
      />
    </CampoForm>
    {CAMPOS_DE_INCIDENCIA.map(campo => (
      <CampoForm key={campo} label={INCIDENCIAS[campo].tributo}>
        <Selecao
          buscar
          ordenar
          value={dados[campo] ?? ''}
          aoEscolher={valor => mudar({ [campo]: valor })}
          vazio="—"
          opcoes={opcoes(Object.entries(INCIDENCIAS[campo].textos))}
        />
      </CampoForm>
    ))}
  </>
)

/**
 * Uses `||` so that an empty string, like a missing value, shows as a dash. The order is that of
 * CAMPOS_DE_INCIDENCIA, the same as in the form.
 */
export const textoDasIncidencias = (dados: CamposDaRubrica): string =>
  CAMPOS_DE_INCIDENCIA.map(campo => `${INCIDENCIAS[campo].tributo} ${dados[campo] || '—'}`).join(' · ')
