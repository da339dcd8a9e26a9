/*
 * Draws the fields of one launch and picks which ones to show from the selected type. The form
 * values live in the parent, and each edit hands a whole new form to mudar. A change of type goes
 * through comOTipo, so defaults and repetition move with it; tipoEscolhido then tells which
 * quantity to ask for and whether the origin month and the repetition apply.
 */
import { type ComponentProps, useId } from 'react'
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import {
  comOTipo,
  type FormularioDoLancamento,
  type Repeticao,
  type RubricaOferecida,
  tipoDaRubrica,
  tipoEscolhido,
} from '../formulario'
import { MAXIMO_DA_DESCRICAO } from '../montarLancamento'
import { COMO_ENTRA, type DescricaoDaNatureza, NATUREZAS_DO_LANCAMENTO, VERBAS_QUE_SE_ZERAM } from '../naturezas'

interface Props {
  form: FormularioDoLancamento
  mudar: (form: FormularioDoLancamento) => void
  /**
   * Bounds both month fields: an origin month must come before it, and the last month of a
   * repetition cannot be earlier than it.
   */
  competencia: Mes
  rubricas: readonly RubricaOferecida[]
  /** Só quando as rubricas são de mais de uma. */
  nomeDaEmpresa?: (empresaId: string) => string
}

/**
 * The two tests exclude each other, so a nature appears in one group at most; without aMao it
 * appears in neither and cannot be picked by itself.
 */
const GRUPOS: [string, (natureza: DescricaoDaNatureza) => unknown][] = [
  ['Deste mês', ({ aMao, pedeOrigem }) => aMao && !pedeOrigem],
  ['Diferença de mês anterior', ({ aMao, pedeOrigem }) => aMao && pedeOrigem],
]

/**
 * 'zerar' has no entry because CampoDaQuantia deals with that unit before looking here.
 */
const ROTULO_DA_QUANTIDADE = { horas: 'Horas', dias: 'Dias', unidades: 'Quantidade' }

/**
 * valorCentavos is a number and has its own money field; the remaining fields are text and can
 * share ligar.
 */
type Campo = Exclude<keyof FormularioDoLancamento, 'valorCentavos'>

const ligar = ({ form, mudar }: Props, campo: Campo) => ({
  value: form[campo],
  // The cast only satisfies the compiler, since repeticao accepts fewer strings than the other
  // fields. Nothing is checked at run time, so the options offered for repeticao must be keys of
  // Repeticao.
  onChange: ({ target }: { target: { value: string } }) => mudar({ ...form, [campo]: target.value as Repeticao }),
})

const numero = { autoComplete: 'off', className: 'text-right tabular-nums' } satisfies ComponentProps<'input'>

function CampoDaQuantia(props: Props & { unidade?: string; opcao?: OpcaoDeLancamento }) {
  const { form, mudar, opcao } = props
  // The rubric's own unit wins over the unit of its nature.
  const unidade = opcao?.unidade ?? props.unidade
  // The order of these tests decides the field. A unit comes before the mode, so a percentage
  // rubric that has a unit asks for the quantity; the money field is what remains when no test
  // matches.
  if (unidade === 'zerar')
    return (
      <CampoForm label="Qual desconto">
        <Selecao {...ligar(props, 'verbaZerada')} opcoes={VERBAS_QUE_SE_ZERAM} />
      </CampoForm>
    )
  if (unidade)
    return (
      <CampoForm label={ROTULO_DA_QUANTIDADE[unidade as keyof typeof ROTULO_DA_QUANTIDADE]}>
        <CampoTexto {...ligar(props, 'quantidade')} {...numero} placeholder={unidade === 'horas' ? '3:30' : '0'} />
      </CampoForm>
    )
  if (opcao?.modo === 'percentual')
    return (
      <CampoForm label="Percentual do salário">
        <CampoTexto {...ligar(props, 'percentual')} {...numero} inputMode="decimal" />
      </CampoForm>
    )
  return (
    <CampoForm label="Valor">
      <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ ...form, valorCentavos })} />
    </CampoForm>
  )
}

/** Os campos de um lançamento, menos a pessoa; vão dentro de uma grade de formulário. */
export function CamposDoLancamento(props: Props) {
  const { form, mudar, competencia, rubricas, nomeDaEmpresa } = props
  // Each mounted copy gets its own datalist id, so two forms on one page would not mix their
  // suggestions.
  const idDosMotivos = useId()
  // For an unrecognised type these are undefined: the origin and repetition fields stay hidden and
  // the quantity falls back to money. Hiding a field does not clear its value in the form.
  const { rubrica, unidade, efeito, lado, pedeOrigem, repete } = tipoEscolhido(form.tipo, rubricas)
  return (
    <>
      <CampoForm label="Tipo" hint={rubrica?.opcao.comoEntra ?? (efeito && lado && COMO_ENTRA[efeito][lado])}>
        <Selecao value={form.tipo} aoEscolher={valor => mudar(comOTipo(form, valor, rubricas))}>
          {rubricas.length > 0 && (
            <optgroup label="Rubricas da empresa">
              {rubricas.map(({ opcao, empresaId }) => (
                <option key={opcao.chave} value={tipoDaRubrica(opcao)}>
                  {nomeDaEmpresa ? `${opcao.rotulo} (${nomeDaEmpresa(empresaId)})` : opcao.rotulo}
                </option>
              ))}
            </optgroup>
          )}
          {GRUPOS.map(([grupo, pertence]) => (
            <optgroup key={grupo} label={grupo}>
              {Object.entries(NATUREZAS_DO_LANCAMENTO)
                .filter(([, natureza]) => pertence(natureza))
                .map(([chave, { rotulo }]) => (
                  <option key={chave} value={chave}>
                    {rotulo}
                  </option>
                ))}
            </optgroup>
          ))}
        </Selecao>
      </CampoForm>
      <CampoDaQuantia {...props} unidade={unidade} opcao={rubrica?.opcao} />
      {pedeOrigem && (
        <CampoForm label="Diferença de que mês">
          <CampoMes
            ate={mesAnterior(competencia)}
            valor={form.referencia}
            aoMudar={referencia => mudar({ ...form, referencia })}
          />
        </CampoForm>
      )}
      {repete && (
        <CampoForm label="Repetição">
          <Selecao
            {...ligar(props, 'repeticao')}
            opcoes={{ mes: 'Só neste mês', semFim: 'Todo mês, sem fim', ate: 'Todo mês, até…' }}
          />
        </CampoForm>
      )}
      {repete && form.repeticao === 'ate' && (
        <CampoForm label="Último mês">
          <CampoMes
            de={competencia}
            ate={mesAnterior(competencia, -95)}
            valor={form.ate}
            aoMudar={ate => mudar({ ...form, ate })}
          />
        </CampoForm>
      )}
      <CampoForm label="Motivo" hint="Fica na trilha e vai no contracheque." className={CAMPO_INTEIRO}>
        <CampoTexto
          {...ligar(props, 'descricao')}
          maxLength={MAXIMO_DA_DESCRICAO}
          list={idDosMotivos}
          autoComplete="off"
        />
      </CampoForm>
      <datalist id={idDosMotivos}>
        {rubrica?.opcao.motivosPadrao.map(motivo => (
          <option key={motivo} value={motivo} />
        ))}
      </datalist>
    </>
  )
}
