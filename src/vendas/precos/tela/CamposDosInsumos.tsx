/*
 * Edits the list of supplies and benefits that enter the price. ListaRepetivel handles the items,
 * CamposDoInsumo draws one of them, and ValorDoInsumo draws the value fields for its form. The
 * form is not stored: formaDo derives it from which value field is defined, so changing form means
 * clearing one set of fields and seeding another. Edits travel up as partial changes to one item.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import type { Insumo } from '@/folha/parametros/formacaoDoPreco'
import { DIAS_COMUNS } from '../diasDaEscala'

const FORMAS = { mes: 'Mensal', dia: 'Diário', compra: 'Compra' } as const
type Forma = keyof typeof FORMAS

const POR = { pessoa: 'Por pessoa', posto: 'Pelo posto todo' } as const
const SOBRE = { salario: 'do salário', beneficio: 'do benefício' } as const

/**
 * Each seed must define the field by which formaDo recognises that form, even at zero; otherwise
 * the selector would fall back to another form right after the choice.
 */
const COMECO: Readonly<Record<Forma, Partial<Insumo>>> = {
  mes: { mensalCentavos: 0 },
  dia: { valorDiaCentavos: 0, dias: DIAS_COMUNS },
  compra: { aquisicaoCentavos: 0, vidaUtilMeses: 12 },
}

/** Mudar de forma limpa o valor da outra: dois valores no mesmo insumo, e só um contaria. */
const SEM_VALOR = {
  mensalCentavos: undefined,
  valorDiaCentavos: undefined,
  dias: undefined,
  aquisicaoCentavos: undefined,
  vidaUtilMeses: undefined,
} satisfies Partial<Insumo>

/**
 * Compares with undefined because a freshly chosen form starts at 0. The daily value is tested
 * first, so it wins if a purchase value is also present; an item with neither counts as monthly.
 */
function formaDo({ valorDiaCentavos, aquisicaoCentavos }: Insumo): Forma {
  if (valorDiaCentavos !== undefined) return 'dia'
  return aquisicaoCentavos === undefined ? 'mes' : 'compra'
}

/**
 * Turns typed text into a whole number that is never negative: "2.6" gives 3, "-4" gives 0, and
 * "abc" gives NaN, which the fallback makes 0. The fields show 0 as blank, so a cleared box stays
 * empty.
 */
const numero = (texto: string) => Math.max(0, Math.round(Number(texto)) || 0)

interface PropsDoInsumo {
  insumo: Insumo
  mudar: (mudanca: Partial<Insumo>) => void
  /** Os dias saem da escala de cada posto. */
  semDias?: boolean
}

/**
 * Each field sends just its own key, so typing the daily value leaves dias alone, and the item
 * stays in the same form while it is edited.
 */
function ValorDoInsumo({ insumo, mudar, semDias }: PropsDoInsumo) {
  const forma = formaDo(insumo)
  if (forma === 'mes')
    return (
      <CampoForm label="Por mês">
        <CampoDinheiro valueCents={insumo.mensalCentavos} aoMudar={mensalCentavos => mudar({ mensalCentavos })} />
      </CampoForm>
    )
  if (forma === 'dia')
    return (
      <>
        <CampoForm label="Por dia">
          <CampoDinheiro
            valueCents={insumo.valorDiaCentavos}
            aoMudar={valorDiaCentavos => mudar({ valorDiaCentavos })}
          />
        </CampoForm>
        {!semDias && (
          <CampoForm label="Dias no mês">
            <CampoTexto
              type="number"
              min={0}
              max={31}
              value={insumo.dias || ''}
              aoMudar={dias => mudar({ dias: numero(dias) })}
            />
          </CampoForm>
        )}
      </>
    )
  return (
    <>
      <CampoForm label="Preço da compra">
        <CampoDinheiro
          valueCents={insumo.aquisicaoCentavos}
          aoMudar={aquisicaoCentavos => mudar({ aquisicaoCentavos })}
        />
      </CampoForm>
      <CampoForm label="Dura quantos meses">
        <CampoTexto
          type="number"
          min={1}
          value={insumo.vidaUtilMeses || ''}
          aoMudar={meses => mudar({ vidaUtilMeses: numero(meses) })}
        />
      </CampoForm>
    </>
  )
}

/**
 * On a change of form, SEM_VALOR must be spread before COMECO, or the clearing would wipe the new
 * seed. Going from purchase to daily leaves valorDiaCentavos at 0 and dias at DIAS_COMUNS, with
 * both purchase fields undefined. The employee's percentage is sent along with its base,
 * 'beneficio' unless one was already chosen, so a percentage entered here has a stated base even
 * if the base selector, hidden at zero, is never touched.
 */
const CamposDoInsumo = (props: PropsDoInsumo) => {
  const { insumo, mudar } = props
  return (
    <>
      <CampoForm label="Nome" className="sm:col-span-2">
        <CampoTexto value={insumo.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <CampoForm label="Conta-se">
        <Selecao opcoes={POR} value={insumo.por ?? 'posto'} aoEscolher={por => mudar({ por })} />
      </CampoForm>
      <CampoForm label="Forma">
        <Selecao
          opcoes={FORMAS}
          value={formaDo(insumo)}
          aoEscolher={forma => mudar({ ...SEM_VALOR, ...COMECO[forma] })}
        />
      </CampoForm>
      <ValorDoInsumo {...props} />
      <CampoForm label="O empregado paga">
        <CampoPercentual
          value={insumo.participacaoPct ?? 0}
          aoMudar={participacaoPct =>
            mudar({ participacaoPct, participacaoSobre: insumo.participacaoSobre ?? 'beneficio' })
          }
        />
      </CampoForm>
      {!!insumo.participacaoPct && (
        <CampoForm label="Percentual">
          <Selecao
            opcoes={SOBRE}
            value={insumo.participacaoSobre ?? 'beneficio'}
            aoEscolher={participacaoSobre => mudar({ participacaoSobre })}
          />
        </CampoForm>
      )}
    </>
  )
}

/** O de uma lista que se edita: `comIds`, ao abrir. */
type InsumoComId = Insumo & { id: string }

interface Props {
  insumos: readonly InsumoComId[]
  mudar: (insumos: InsumoComId[]) => void
  semDias?: boolean
}

/**
 * A new item is monthly at zero and counted per person, whereas an item with no por is shown as
 * counted for the whole post. The title falls back to the position while the name is empty.
 */
export const CamposDosInsumos = ({ insumos, mudar, semDias }: Props) => (
  <ListaRepetivel
    itens={insumos}
    mudar={mudar}
    novo={(): InsumoComId => ({ id: novoId(), nome: '', por: 'pessoa', mensalCentavos: 0 })}
    rotuloDeAdicionar="Adicionar insumo ou benefício"
    vazio="Nenhum insumo: o preço fica só com a gente e os encargos."
    minimo={LARGURA_ESTREITA}
    titulo={({ nome }, posicao) => nome || `Insumo ${posicao}`}
    campos={(insumo, mudarInsumo) => <CamposDoInsumo insumo={insumo} mudar={mudarInsumo} semDias={semDias} />}
  />
)
