/*
 * Edits the personal data of an employee record together with the part meant for eSocial: codes,
 * dependents and disability. Plain fields go through the record's own mudar, while eSocial ones go
 * through mudarEsocial, and no state is kept here. Nested values are rebuilt from the current form
 * on each change, so a section sends its complete object or list rather than a fragment. Two
 * nested fieldsets apply the edit and eSocial permissions.
 */
import { SelecaoDaTabela } from '@/data/tabelas/SelecaoDaTabela'
import { formatarCpf } from '@/data/texto/documento'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { grausDeInstrucao, racasCores, rotuloDoCodigo, sexos, tiposDeDependente } from '../dominios'
import type { DependenteDoEsocial, EsocialDaFicha } from '../tipos'
import {
  CodigoDoEsocial,
  DiaDaFicha,
  mudarEsocial,
  rotuloDaFicha,
  SelecaoDeCodigo,
  TextoDaFicha,
  TextoDoEsocial,
} from './campos'
import type { FichaAberta, PropsDaAba } from './tipos'
import { idDoCampo } from './useCursorNoCampo'

/**
 * The label itself is the stored value, so rewording an option leaves existing records holding the
 * old text.
 */
const ESTADOS_CIVIS = ['Solteiro(a)', 'Casado(a)', 'União estável', 'Divorciado(a)', 'Separado(a)', 'Viúvo(a)']
const TIPOS_SANGUINEOS = ['A+', 'A-', 'B+', 'B-', 'AB+', 'AB-', 'O+', 'O-']

interface PropsDasOpcoes {
  ficha: FichaAberta
  campo: 'estadoCivil' | 'tipoSanguineo'
  opcoes: readonly string[]
}

/**
 * Adds the current value to the options when the list lacks it, so a record holding some other
 * text still shows it instead of looking unfilled. With 'Viúvo(a)' stored the Set removes the
 * repeat and six options remain; with 'Outro' stored there are seven. An empty value adds nothing.
 */
const EscolhaDaFicha = ({ ficha: { form, mudar }, campo, opcoes }: PropsDasOpcoes) => (
  <CampoForm label={rotuloDaFicha(campo)}>
    <Selecao
      value={form[campo] ?? ''}
      aoEscolher={valor => mudar({ [campo]: valor })}
      vazio="Selecione…"
      opcoes={[...new Set([...opcoes, ...(form[campo] ? [form[campo]] : [])])]}
    />
  </CampoForm>
)

type Deficiencia = NonNullable<EsocialDaFicha['deficiencia']>
/**
 * The free-text observacao is excluded by type because these keys are all drawn as checkboxes. The
 * type checks that each key exists, not that the list is complete: a new flag must be added here
 * to appear on screen.
 */
const DEFICIENCIAS: readonly [campo: Exclude<keyof Deficiencia, 'observacao'>, rotulo: string][] = [
  ['fisica', 'Física'],
  ['visual', 'Visual'],
  ['auditiva', 'Auditiva'],
  ['mental', 'Mental'],
  ['intelectual', 'Intelectual'],
  ['reabilitado', 'Reabilitado pelo INSS'],
]

function SecaoDaDeficiencia({ ficha }: PropsDaAba) {
  const atual = ficha.form.esocial?.deficiencia ?? {}
  // Spreads the current object first because the complete deficiencia is handed over; passing just
  // the changed part would lose the other flags. Ticking visual while fisica is true yields both.
  const mudar = (parte: Deficiencia) => mudarEsocial(ficha, { deficiencia: { ...atual, ...parte } })
  // The note field is visible while at least one flag is ticked. Unticking the last one hides it
  // but leaves its text in the form, so ticking again brings the text back.
  return (
    <SecaoDoFormulario id="deficiencia" titulo="Deficiência" descricao="Conta para a cota de pessoas com deficiência.">
      <div className="grid grid-cols-[repeat(auto-fill,minmax(11rem,1fr))] gap-x-4">
        {DEFICIENCIAS.map(([campo, rotulo]) => (
          <LinhaDeMarcar key={campo} checked={atual[campo] ?? false} aoMudar={sim => mudar({ [campo]: sim })}>
            {rotulo}
          </LinhaDeMarcar>
        ))}
      </div>
      {DEFICIENCIAS.some(([campo]) => atual[campo]) && (
        <CampoForm label="Observação">
          <CampoTexto value={atual.observacao ?? ''} aoMudar={observacao => mudar({ observacao })} />
        </CampoForm>
      )}
    </SecaoDoFormulario>
  )
}

/**
 * One constant can serve for each added row because edits copy the row instead of changing it in
 * place. A new row starts with a type code already selected and the rest blank.
 */
const DEPENDENTE_NOVO: DependenteDoEsocial = { nome: '', tpDep: '03', dtNascto: '', cpf: '' }

/**
 * Dependents carry no id, so their position in the list identifies them for editing, removal and
 * field ids. Removing number 1 of 0, 1, 2 makes the former 2 the new 1. The CPF is kept as at most
 * 11 digits and formatted just for display.
 */
function SecaoDosDependentes({ ficha }: PropsDaAba) {
  const dependentes = ficha.form.esocial?.dependentes ?? []
  // Takes the complete new list; adding, editing and removing all end here.
  const trocar = (lista: DependenteDoEsocial[]) => mudarEsocial(ficha, { dependentes: lista })
  // Copies the row at that position and keeps the others as the same objects. With three rows,
  // mudar(1, { nome: 'Ana' }) replaces the middle one, whose other fields survive through the
  // spread.
  const mudar = (lugar: number, parte: Partial<DependenteDoEsocial>) =>
    trocar(dependentes.map((d, i) => (i === lugar ? { ...d, ...parte } : d)))
  return (
    <SecaoDoFormulario
      id="dependentes"
      titulo="Dependentes"
      descricao="Os que o eSocial recebe com a admissão. Quantos contam no imposto de renda fica na aba Contrato."
    >
      {dependentes.map((dependente, i) => (
        <CartaoDeLinha
          key={i}
          titulo={dependente.nome || `Dependente ${i + 1}`}
          resumo={rotuloDoCodigo(tiposDeDependente, dependente.tpDep)}
          acoes={<BotaoRemover onClick={() => trocar(dependentes.filter((_, j) => j !== i))} />}
        >
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="Nome">
              <CampoTexto value={dependente.nome} aoMudar={nome => mudar(i, { nome })} />
            </CampoForm>
            <CampoForm label="Parentesco">
              <SelecaoDeCodigo
                id={`dependente-${i}-tipo`}
                lista={tiposDeDependente}
                valor={dependente.tpDep}
                aoMudar={tpDep => mudar(i, { tpDep })}
              />
            </CampoForm>
            <CampoForm label="Nascimento">
              <CampoData value={dependente.dtNascto} aoMudar={dtNascto => mudar(i, { dtNascto })} />
            </CampoForm>
            <CampoForm label="CPF">
              <CampoTexto
                value={formatarCpf(dependente.cpf)}
                inputMode="numeric"
                aoMudar={cpf => mudar(i, { cpf: cpf.replace(/\D/g, '').slice(0, 11) })}
              />
            </CampoForm>
          </GradeDoFormulario>
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar onClick={() => trocar([...dependentes, DEPENDENTE_NOVO])}>Dependente</BotaoAdicionar>
    </SecaoDoFormulario>
  )
}

/**
 * Builds a filter for a field of fixed length. soDigitos(3) turns '1a057' into '1057' and then
 * cuts it to '105', so letters and extra digits never reach the form.
 */
const soDigitos = (quantos: number) => (texto: string) => texto.replace(/\D/g, '').slice(0, quantos)

/**
 * A disabled outer fieldset also disables the controls of the inner one, whatever the inner
 * setting. The eSocial part therefore needs both pode.editar and pode.esocial, while the first
 * section needs the former alone.
 */
export const AbaPessoais = ({ ficha }: PropsDaAba) => (
  <SecaoDaPagina>
    <fieldset disabled={!ficha.pode.editar} className="flex flex-col gap-6">
      <SecaoDoFormulario id="pessoais" titulo="Dados pessoais">
        <GradeDoFormulario>
          <DiaDaFicha ficha={ficha} campo="dataNasc" nascimento />
          <EscolhaDaFicha ficha={ficha} campo="estadoCivil" opcoes={ESTADOS_CIVIS} />
          <EscolhaDaFicha ficha={ficha} campo="tipoSanguineo" opcoes={TIPOS_SANGUINEOS} />
          <TextoDaFicha ficha={ficha} campo="nomeMae" />
          <TextoDaFicha ficha={ficha} campo="nomePai" />
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto
              value={ficha.form.observacoes ?? ''}
              rows={2}
              aoMudar={observacoes => ficha.mudar({ observacoes })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <fieldset disabled={!ficha.pode.esocial} className="flex flex-col gap-6">
        <SecaoDoFormulario id="esocial-pessoais" titulo="Dados do eSocial">
          <GradeDoFormulario>
            <TextoDoEsocial ficha={ficha} campo="nmSoc" />
            <CodigoDoEsocial ficha={ficha} campo="sexo" lista={sexos} />
            <CodigoDoEsocial ficha={ficha} campo="racaCor" lista={racasCores} />
            <CodigoDoEsocial ficha={ficha} campo="grauInstr" lista={grausDeInstrucao} />
            <CampoForm label="Município de nascimento" error={ficha.erros['esocial.codMunicNascto']}>
              <SelecaoDaTabela
                id={idDoCampo('esocial.codMunicNascto')}
                tabela="municipios"
                valor={ficha.form.esocial?.codMunicNascto}
                aoMudar={codMunicNascto => mudarEsocial(ficha, { codMunicNascto })}
              />
            </CampoForm>
            <TextoDoEsocial
              ficha={ficha}
              campo="paisNascto"
              inputMode="numeric"
              placeholder="105"
              hint="Código da tabela 06 do eSocial. Brasil é 105."
              escrever={soDigitos(3)}
            />
            <TextoDoEsocial
              ficha={ficha}
              campo="paisNac"
              inputMode="numeric"
              placeholder="105"
              escrever={soDigitos(3)}
            />
          </GradeDoFormulario>
        </SecaoDoFormulario>
        <SecaoDosDependentes ficha={ficha} />
        <SecaoDaDeficiencia ficha={ficha} />
      </fieldset>
    </fieldset>
  </SecaoDaPagina>
)
