/*
 * Draws the sections of the vehicle form: identification, documents, scheduled services and
 * expected consumption. They hold no state: values come from the form they receive, and each
 * keystroke or choice goes back as a partial change through mudar. Plain text fields share one
 * small component, while nested groups rebuild their object before sending it. Numbers stay as
 * text here and are converted only when the form is checked, summarised or turned into a record.
 */
import { soDigitos } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import { DESENHOS_DO_VEICULO } from '../desenho/ilustracao/moldes'
import { CATEGORIAS_DA_CNH } from '../regras/cnh'
import {
  COMBUSTIVEIS,
  SERVICOS_PROGRAMADOS,
  TIPOS_DE_DOCUMENTO,
  TIPOS_DE_VEICULO,
  tiposDeDocumentacaoDoCarro,
} from '../tipos'
import {
  type errosDoVeiculo,
  type FormularioDoVeiculo,
  IDS_DOS_COMBUSTIVEIS,
  IDS_DOS_SERVICOS,
  type ServicoNoFormulario,
} from './formularioDoVeiculo'

export interface PropsDaSecao {
  form: FormularioDoVeiculo
  /**
   * Keys come from what errosDoVeiculo returns, so a check added there becomes readable here
   * without another list to maintain.
   */
  erros: ErrosPorCampo<keyof ReturnType<typeof errosDoVeiculo>>
  /**
   * Takes only the fields that change, but each one replaces its old value entirely, nested
   * objects included.
   */
  mudar: (mudanca: Partial<FormularioDoVeiculo>) => void
}

/**
 * Picks the form fields whose value is text: each key maps to itself or to never, and the final
 * lookup drops the nevers. So "placa" is accepted by Texto, while "documentos" or "recebedores"
 * fails to compile.
 */
type CampoDeTexto = {
  [C in keyof FormularioDoVeiculo]: FormularioDoVeiculo[C] extends string ? C : never
}[keyof FormularioDoVeiculo]

interface PropsDoTexto extends PropsDaSecao {
  campo: CampoDeTexto
  rotulo: string
  maximo?: number
  /**
   * Strips whatever is not a digit as it is typed, besides asking for the numeric keyboard. Leave
   * it off for decimals: the tank field needs its comma, as in "47,5".
   */
  soNumeros?: boolean
  exemplo?: string
}

/**
 * The cast is needed because only some text fields have a check. Looking up one without a check,
 * such as "cor", gives undefined and shows no error.
 */
const Texto = ({ form, erros, mudar, campo, rotulo, maximo = 120, soNumeros, exemplo }: PropsDoTexto) => (
  <CampoForm label={rotulo} error={(erros as Partial<Record<CampoDeTexto, string>>)[campo]}>
    <CampoTexto
      value={form[campo]}
      maxLength={maximo}
      placeholder={exemplo}
      inputMode={soNumeros ? 'numeric' : undefined}
      autoComplete="off"
      aoMudar={texto => mudar({ [campo]: soNumeros ? soDigitos(texto) : texto })}
    />
  </CampoForm>
)

/**
 * Flex is a choice for the tank, not a fuel with its own consumption figures: the consumption
 * section turns it into gasoline and ethanol.
 */
const DO_TANQUE = { flex: 'Flex (gasolina e etanol)', ...COMBUSTIVEIS }

interface PropsDaIdentificacao extends PropsDaSecao {
  /**
   * Shows the starting km only while registering; an existing car does not have it changed through
   * this form.
   */
  novo: boolean
  /** Quem o retirou e ainda não devolveu, ou "". */
  naRuaCom: string
}

/**
 * The hint about the car being out appears only when "inativo" is chosen and naRuaCom has a name.
 * It informs and does not block: the choice stays in the form and no error is raised for it here.
 */
export const SecaoDaIdentificacao = ({ novo, naRuaCom, ...secao }: PropsDaIdentificacao) => {
  const { form, mudar } = secao
  return (
    <SecaoDoFormulario id="identificacao" titulo="Identificação">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <Texto {...secao} campo="placa" rotulo="Placa" maximo={8} exemplo="ABC1D23" />
        <Texto {...secao} campo="modelo" rotulo="Modelo" maximo={80} />
        <Texto {...secao} campo="marca" rotulo="Marca" maximo={60} />
        <Texto {...secao} campo="cor" rotulo="Cor" maximo={40} />
        <Texto {...secao} campo="ano" rotulo="Ano" maximo={4} soNumeros />
        <CampoForm label="Tipo">
          <Selecao value={form.tipo} opcoes={TIPOS_DE_VEICULO} aoEscolher={tipo => mudar({ tipo })} />
        </CampoForm>
        <CampoForm label="Desenho" hint="Como o carro aparece nas telas.">
          <Selecao
            value={form.desenhoId}
            vazio="O do tipo"
            opcoes={DESENHOS_DO_VEICULO}
            aoEscolher={desenhoId => mudar({ desenhoId })}
          />
        </CampoForm>
        <CampoForm label="Combustível">
          <Selecao value={form.combustivel} opcoes={DO_TANQUE} aoEscolher={combustivel => mudar({ combustivel })} />
        </CampoForm>
        <Texto {...secao} campo="tanqueLitros" rotulo="Tanque (litros)" maximo={7} />
        <CampoForm label="Categoria da CNH" hint="Em branco, A para motocicleta e B para os outros.">
          <Selecao
            value={form.categoriaCnh}
            vazio="A do tipo"
            opcoes={CATEGORIAS_DA_CNH}
            aoEscolher={categoriaCnh => mudar({ categoriaCnh })}
          />
        </CampoForm>
        {novo && <Texto {...secao} campo="kmInicial" rotulo="Km de hoje" maximo={7} soNumeros exemplo="45210" />}
        <CampoForm
          label="Situação"
          hint={
            form.situacao === 'inativo' &&
            naRuaCom &&
            `Está com ${naRuaCom}. Registre antes a devolução: fora de uso, o carro já não a aceita.`
          }
        >
          <Selecao
            value={form.situacao}
            opcoes={{ ativo: 'Em uso na frota', inativo: 'Fora de uso' }}
            aoEscolher={situacao => mudar({ situacao })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <CampoForm label="Observações">
        <CaixaDeTexto value={form.observacoes} maxLength={1000} aoMudar={observacoes => mudar({ observacoes })} />
      </CampoForm>
    </SecaoDoFormulario>
  )
}

/**
 * The summary arrives ready from the dialog, which knows the current km, the day and the warning
 * limits; this section only displays it.
 */
export const SecaoDaDocumentacao = ({ resumo, ...secao }: PropsDaSecao & { resumo: string }) => {
  const { form, mudar } = secao
  return (
    <SecaoDoFormulario id="documentacao" titulo="Documentos" descricao={resumo}>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <Texto {...secao} campo="renavam" rotulo="Renavam" maximo={11} soNumeros />
        <Texto {...secao} campo="chassi" rotulo="Chassi" maximo={17} />
        <Texto {...secao} campo="seguradora" rotulo="Seguradora" />
        <Texto {...secao} campo="apolice" rotulo="Apólice" maximo={60} />
      </GradeDoFormulario>
      {tiposDeDocumentacaoDoCarro.map(tipo => {
        const documento = form.documentos[tipo]
        // Rebuilds two levels, since mudar replaces documentos whole. Changing the date of ipva
        // keeps its obs, through the spread of documento, and keeps licenciamento, through the
        // spread of form.documentos.
        const trocar = (campos: Partial<typeof documento>) =>
          mudar({ documentos: { ...form.documentos, [tipo]: { ...documento, ...campos } } })
        return (
          <GradeDoFormulario key={tipo} minimo={LARGURA_ESTREITA}>
            <CampoForm label={`${TIPOS_DE_DOCUMENTO[tipo]}: vence em`}>
              <CampoData value={documento.vence} aoMudar={vence => trocar({ vence })} />
            </CampoForm>
            <CampoForm label="Observação">
              <CampoTexto value={documento.obs} maxLength={200} aoMudar={obs => trocar({ obs })} />
            </CampoForm>
          </GradeDoFormulario>
        )
      })}
    </SecaoDoFormulario>
  )
}

/**
 * The const assertion keeps each campo as a literal, which lets servico[campo] be typed as text.
 * The limits are in digits, applied after other characters are removed.
 */
const NUMEROS_DO_SERVICO = [
  { campo: 'cadaKm', rotulo: 'A cada (km)', digitos: 6, exemplo: '10000' },
  { campo: 'cadaMeses', rotulo: 'A cada (meses)', digitos: 3, exemplo: '12' },
  { campo: 'ultimoKm', rotulo: 'Última em (km)', digitos: 7, exemplo: '40000' },
] as const

/**
 * True when something was filled in that will be lost: a last km or date with no usable interval.
 * Number("") is 0, so blank and "0" count alike. With cadaKm "0" and ultimoKm "40000" it warns;
 * with all four blank it stays quiet, as there is nothing to lose.
 */
const seraDescartado = ({ cadaKm, cadaMeses, ultimoKm, ultimoEm }: ServicoNoFormulario): boolean =>
  !Number(cadaKm) && !Number(cadaMeses) && Boolean(ultimoKm || ultimoEm)

/**
 * The error for services belongs to the section and not to one field, because the check yields a
 * single sentence that already names the service. It therefore sits above all of them, marked by
 * hand with the data attribute since no CampoForm carries it.
 */
export const SecaoDosServicos = ({ form, erros, mudar }: PropsDaSecao) => (
  <SecaoDoFormulario
    id="servicos"
    titulo="Serviços programados"
    descricao="O sistema avisa antes de cada um vencer, pelo km ou pela data, o que chegar primeiro."
  >
    {erros.programados && (
      <p role="alert" data-erro-no-campo="" className="text-sm text-red-700">
        {erros.programados}
      </p>
    )}
    {IDS_DOS_SERVICOS.map(tipo => {
      const servico = form.programados[tipo]
      // Same two-level copy as in the documents: the other services and the other fields of this
      // one must travel along with the change.
      const trocar = (campos: Partial<ServicoNoFormulario>) =>
        mudar({ programados: { ...form.programados, [tipo]: { ...servico, ...campos } } })
      // The cut is made after the strip, instead of by maxLength, so separators take up no room: a
      // pasted "100.000" has seven characters but becomes "100000", which fits the six digits.
      return (
        <SubsecaoDoFormulario key={tipo} titulo={SERVICOS_PROGRAMADOS[tipo]}>
          <GradeDoFormulario minimo="8.5rem">
            {NUMEROS_DO_SERVICO.map(({ campo, rotulo, digitos, exemplo }) => (
              <CampoForm key={campo} label={rotulo}>
                <CampoTexto
                  value={servico[campo]}
                  inputMode="numeric"
                  placeholder={exemplo}
                  aoMudar={texto => trocar({ [campo]: soDigitos(texto).slice(0, digitos) })}
                />
              </CampoForm>
            ))}
            <CampoForm label="Última em (data)">
              <CampoData value={servico.ultimoEm} aoMudar={ultimoEm => trocar({ ultimoEm })} />
            </CampoForm>
          </GradeDoFormulario>
          {seraDescartado(servico) && (
            <p className="text-sm text-amber-800">Sem "a cada km" nem "a cada meses", este item não é gravado.</p>
          )}
        </SubsecaoDoFormulario>
      )
    })}
  </SecaoDoFormulario>
)

/**
 * Only the fuels the car can burn get fields: flex gives gasoline and ethanol, each for city and
 * road, so four fields; another fuel gives two. Switching fuel hides fields without clearing them,
 * and veiculoAGravar goes through all the fuels, so figures typed before the switch are still
 * saved.
 */
export const SecaoDoConsumo = (secao: PropsDaSecao) => {
  const { form, mudar } = secao
  // These figures stay exactly as typed, comma included, because converting at each keystroke
  // would make a half-written "10," impossible to continue.
  return (
    <SecaoDoFormulario
      id="consumo"
      titulo="Consumo previsto"
      descricao="Quantos km por litro o carro faz, para comparar com o que ele gasta."
    >
      <GradeDoFormulario minimo="8.5rem">
        {IDS_DOS_COMBUSTIVEIS.filter(
          tipo => tipo === form.combustivel || (form.combustivel === 'flex' && ['gasolina', 'etanol'].includes(tipo)),
        ).flatMap(tipo =>
          (['cidade', 'estrada'] as const).map(onde => (
            <CampoForm key={tipo + onde} label={`${COMBUSTIVEIS[tipo]}, ${onde}`}>
              <CampoTexto
                value={form.consumo[tipo][onde]}
                inputMode="decimal"
                maxLength={6}
                aoMudar={texto =>
                  mudar({ consumo: { ...form.consumo, [tipo]: { ...form.consumo[tipo], [onde]: texto } } })
                }
              />
            </CampoForm>
          )),
        )}
        <Texto {...secao} campo="cidadePct" rotulo="Na cidade (%)" maximo={3} soNumeros />
      </GradeDoFormulario>
      <GradeDoFormulario>
        <Texto {...secao} campo="fonte" rotulo="De onde vêm estes números" maximo={200} />
        <Texto {...secao} campo="fonteUrl" rotulo="Endereço da fonte" maximo={400} exemplo="https://" />
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}
