/*
 * Opens a window to create or edit a costing sheet, from whom it is for to the final price. One
 * draft holds the whole form: the sections receive it with a function that merges partial changes,
 * and they keep no copy of their own. The price is recalculated from that draft on each render and
 * feeds the footer, the summary and the warning about inputs without a value. Saving first checks
 * the errors, then writes, and the window closes only when the write succeeds.
 */
import { useState } from 'react'
import type { Cargo, Cliente, Empresa } from '@/cadastro/tipos'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import type { Posto } from '@/escalas/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { anexoConhecido, explicacaoDoAnexo, totalDosEncargos } from '../precos/encargosGrupos'
import { CamposDaCascata } from '../precos/tela/CamposDaCascata'
import { CamposDosEncargos } from '../precos/tela/CamposDosEncargos'
import { CamposDosInsumos } from '../precos/tela/CamposDosInsumos'
import { CamposDosTributos } from './CamposDosTributos'
import { calcularPlanilha, insumosSemValor, novaFuncao, STATUS_DA_PLANILHA, salarioAoEscolher } from './planilhaCusto'
import { ResumoDaPlanilha } from './ResumoDaPlanilha'
import {
  abrirPlanilha,
  errosDaPlanilha,
  escolherEmpresa,
  type FormularioDaPlanilha,
  salvarPlanilha,
} from './salvarPlanilha'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from './tipos'

/**
 * Only the names are used, as options for the Jornada field.
 */
const ESCALAS = CATALOGO_DE_ESCALAS.map(({ tipo }) => tipo)
/**
 * The keys are what goes into anexoSimples; the values are just what the user reads.
 */
const ANEXOS = { IV: 'Anexo IV', 'I-III': 'Anexos I a III' }

/**
 * mudar takes only the fields that changed; the window merges them into the rest of the form.
 */
interface PropsDaSecao {
  form: FormularioDaPlanilha
  mudar: (mudanca: Partial<FormularioDaPlanilha>) => void
}

interface CadastrosDaPlanilha {
  clientes: readonly Cliente[]
  empresas: readonly Empresa[]
  postos: readonly Posto[]
  cargos: readonly Cargo[]
}

/**
 * Fields that depend on each other change in one call here. Picking a client clears postoId, since
 * the old post may belong to another client, and a blank choice of post is stored as null. Picking
 * a company passes on whatever set of changes escolherEmpresa returns, not just the id. Inactive
 * companies are left out of the options, except the one already on the sheet, which would
 * otherwise have no option to show.
 */
function SecaoDoAssunto({
  form,
  mudar,
  erros,
  clientes,
  empresas,
  postos,
}: PropsDaSecao & Omit<CadastrosDaPlanilha, 'cargos'> & { erros: ErrosPorCampo<'titulo' | 'empresaId'> }) {
  // The post already on the form stays among the options even if it is registered under another
  // client, so opening an old sheet still shows it.
  const doCliente = postos.filter(({ id, clienteId }) => id === form.postoId || clienteId === form.clienteId)
  return (
    <SecaoDoFormulario id="assunto" titulo="Para quem é">
      <GradeDoFormulario>
        <CampoForm label="Nome da planilha" required error={erros.titulo} className={CAMPO_INTEIRO}>
          <CampoTexto
            value={form.titulo}
            aoMudar={titulo => mudar({ titulo })}
            placeholder="Ex.: Condomínio Aurora, portaria 24 horas"
          />
        </CampoForm>
        <CampoForm label="Cliente">
          <Selecao
            ordenar
            vazio="Ainda não é cliente"
            opcoes={clientes}
            value={form.clienteId}
            aoEscolher={clienteId => mudar({ clienteId, postoId: null })}
          />
        </CampoForm>
        <CampoForm
          label="Posto"
          hint="Com o posto, o DRE compara o que se prometeu com o que se entregou, e os benefícios têm o orçado."
        >
          <Selecao
            ordenar
            vazio="Nenhum"
            disabled={!form.clienteId}
            opcoes={doCliente}
            value={form.postoId}
            aoEscolher={postoId => mudar({ postoId: postoId || null })}
          />
        </CampoForm>
        <CampoForm label="Empresa que faz a oferta" error={erros.empresaId}>
          <Selecao
            vazio="Escolha a empresa"
            semOpcoes={SEM_CADASTRO.empresa}
            opcoes={empresas.filter(({ id, ativo }) => ativo !== false || id === form.empresaId)}
            value={form.empresaId}
            aoEscolher={empresaId => mudar(escolherEmpresa(empresaId, empresas))}
          />
        </CampoForm>
        <CampoForm label="Situação">
          <Selecao opcoes={STATUS_DA_PLANILHA} value={form.status} aoEscolher={status => mudar({ status })} />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}

/**
 * Ties the datalist to the input's list attribute, so both must use this same id. A datalist only
 * suggests: a job name outside the register is accepted.
 */
const LISTA_DE_CARGOS = 'cargos-da-planilha'

/**
 * Changing the job name also sets the salary, from salarioAoEscolher, which receives the row as it
 * was before the change. The number of people is rounded and kept from going negative: 2.6 becomes
 * 3, while -4 and an empty field become 0, and 0 is shown as an empty field. The Jornada options
 * join the row's own value to the catalogue, so a schedule that is not in it can still be shown;
 * the Set removes the repetition and the filter drops the blank.
 */
const SecaoDasFuncoes = ({ form, mudar, cargos }: PropsDaSecao & Pick<CadastrosDaPlanilha, 'cargos'>) => (
  <SecaoDoFormulario id="funcoes" titulo="Funções" descricao="Quantas pessoas, em que escala, e quanto cada uma ganha.">
    <datalist id={LISTA_DE_CARGOS}>
      {cargos.map(({ nome }) => (
        <option key={nome} value={nome} />
      ))}
    </datalist>
    <ListaRepetivel
      itens={form.funcoes}
      mudar={funcoes => mudar({ funcoes })}
      novo={novaFuncao}
      rotuloDeAdicionar="Adicionar função"
      vazio="Nenhuma função: a planilha fica sem preço."
      minimo={LARGURA_ESTREITA}
      titulo={({ funcao }, posicao) => funcao || `Função ${posicao}`}
      campos={(linha, mudarLinha) => (
        <>
          <CampoForm label="Função" className="sm:col-span-2">
            <CampoTexto
              list={LISTA_DE_CARGOS}
              placeholder="Ex.: Vigilante"
              value={linha.funcao}
              aoMudar={funcao => mudarLinha({ funcao, salarioCentavos: salarioAoEscolher(funcao, linha, cargos) })}
            />
          </CampoForm>
          <CampoForm label="Pessoas">
            <CampoTexto
              type="number"
              min={1}
              value={linha.quantidade || ''}
              aoMudar={quantidade => mudarLinha({ quantidade: Math.max(0, Math.round(Number(quantidade)) || 0) })}
            />
          </CampoForm>
          <CampoForm label="Jornada">
            <Selecao
              vazio="Não definida"
              opcoes={[...new Set([...ESCALAS, linha.cargaHoraria ?? ''])].filter(Boolean)}
              value={linha.cargaHoraria}
              aoEscolher={cargaHoraria => mudarLinha({ cargaHoraria })}
            />
          </CampoForm>
          <CampoForm label="Turno">
            <CampoTexto placeholder="Ex.: noturno" value={linha.turno ?? ''} aoMudar={turno => mudarLinha({ turno })} />
          </CampoForm>
          <CampoForm label="Salário">
            <CampoDinheiro
              valueCents={linha.salarioCentavos}
              aoMudar={salarioCentavos => mudarLinha({ salarioCentavos })}
            />
          </CampoForm>
          <CampoForm label="Adicionais" hint="De cada pessoa.">
            <CampoDinheiro
              valueCents={linha.adicionalCentavos}
              aoMudar={adicionalCentavos => mudarLinha({ adicionalCentavos })}
            />
          </CampoForm>
        </>
      )}
    />
  </SecaoDoFormulario>
)

/**
 * The whole form is passed as the situation, so the percentage in the description follows the
 * Simples checkbox and the annex as well as the charges. Unticking the checkbox hides the annex
 * without erasing it, and ticking it again brings back the same choice. The field shows the annex
 * after anexoConhecido, while the hint receives the raw value.
 */
const SecaoDosEncargos = ({ form, mudar }: PropsDaSecao) => (
  <SecaoDoFormulario
    id="encargos"
    titulo="Encargos sociais"
    descricao={`Com a incidência do Grupo A sobre o B, ${totalDosEncargos(form.encargos, form).toLocaleString('pt-BR', { maximumFractionDigits: 2 })}% da remuneração.`}
  >
    <GradeDoFormulario>
      <LinhaDeMarcar checked={form.simplesNacional} aoMudar={simplesNacional => mudar({ simplesNacional })}>
        A empresa é do Simples Nacional
      </LinhaDeMarcar>
      {form.simplesNacional && (
        <CampoForm label="Anexo do Simples" hint={explicacaoDoAnexo(form.anexoSimples)}>
          <Selecao
            opcoes={ANEXOS}
            value={anexoConhecido(form.anexoSimples)}
            aoEscolher={anexoSimples => mudar({ anexoSimples })}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
    <CamposDosEncargos encargos={form.encargos} situacao={form} aoMudar={encargos => mudar({ encargos })} />
  </SecaoDoFormulario>
)

/**
 * The ids must match those given to the sections below, which is how an entry refers to its
 * section. The "assunto" entry is missing because it is built at render time, with its alert.
 */
const SECOES = [
  { id: 'funcoes', titulo: 'Funções' },
  { id: 'encargos', titulo: 'Encargos sociais' },
  { id: 'insumos', titulo: 'Insumos e benefícios' },
  { id: 'preco', titulo: 'Administração e tributos' },
  { id: 'resumo', titulo: 'O preço' },
]

interface Props {
  /** Nula para criar uma. */
  planilha: PlanilhaDeCusto | null
  /**
   * The whole set is spread into the subject section, while the job list goes only to the
   * functions.
   */
  cadastros: CadastrosDaPlanilha
  podeSalvar: boolean
  aoFechar: () => void
}

/**
 * The form's rules live outside this component: opening, checking, calculating and saving are
 * calls to planilhaCusto and salvarPlanilha. What stays here is the draft, the lock on managed
 * fields and the order of the sections.
 */
export function JanelaDaPlanilha({ planilha, cadastros, podeSalvar, aoFechar }: Props) {
  const { clientes, empresas, cargos } = cadastros
  const { empresaDoQueComeca } = useEmpresa()
  const { gravar, gravando } = useGravacao()
  // Keeps the sheet received on the first render and ignores later ones. The title, the lock and
  // the save therefore refer to the same starting sheet, even if the parent passes an updated one
  // while the user edits.
  const [guardada] = useState(planilha)
  // A company with no ativo value counts as active; only an explicit false excludes it.
  const ativas = empresas.filter(({ ativo }) => ativo !== false)
  // A new sheet starts with the company suggested by the session, and those fields come last so
  // that they replace the ones from abrirPlanilha. For an existing sheet the condition is false,
  // and spreading false adds nothing, so its own company remains.
  const rascunho = useRascunho(() => ({
    ...abrirPlanilha(guardada),
    ...(!guardada && escolherEmpresa(empresaDoQueComeca, empresas)),
  }))
  // Only tributoPct consults this lock in the window, through CamposDosTributos.
  const trava = useTravaDosCampos(PLANILHAS_DE_CUSTO, null, guardada)
  const { form } = rascunho
  // The second argument is true only with two or more active companies. The messages cover the
  // title and the company, both in the first section, which is why that is the one marked with an
  // alert.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaPlanilha(form, ativas.length > 1))
  // Calculated straight from the draft, with no state of its own, so the total in the footer
  // cannot fall behind the fields.
  const calculo = calcularPlanilha(form)
  // These inputs are listed in a warning beside the fields, because they are left out of the price
  // and the total alone would not reveal it.
  const semValor = insumosSemValor(form, calculo)
  // The change is merged over the latest draft rather than over the form of this render. If one
  // event changes insumos and then tributoPct, the second keeps the first; spreading form here
  // would lose it.
  const secao: PropsDaSecao = { form, mudar: mudanca => rascunho.mudar(atual => ({ ...atual, ...mudanca })) }

  // Stops at the first sign of errors, before anything is written. A false result from gravar
  // leaves the window open with the draft intact, so the user can try again.
  async function salvar() {
    if (cobrarErros()) return
    // Besides the form, the save receives the sheet as it was stored and the draft's own baseline,
    // so it can tell the starting point from the result.
    if (await gravar(() => salvarPlanilha({ guardada, aoAbrir: rascunho.salvo, form, clientes }), 'salvar a planilha'))
      aoFechar()
  }

  // The sections follow the order of the entries passed in secoes, and both must be changed
  // together. Uniform kits follow the same rule as the number of people: 1.5 becomes 2, a negative
  // or unreadable number becomes 0, and 0 leaves the field empty. Without permission to save, only
  // the main button is disabled: the fields can still be changed and the price still responds.
  return (
    <FormularioEmJanela
      tipo={guardada ? 'Planilha de custo' : undefined}
      titulo={guardada?.titulo ?? 'Nova planilha de custo'}
      alterada={rascunho.alterado}
      aoFechar={aoFechar}
      secoes={[{ id: 'assunto', titulo: 'Para quem é', alerta: !!primeiroErro(erros) }, ...SECOES]}
      rodape={
        <p className="mr-2 text-sm text-slate-600">
          <b className="text-base text-slate-900 tabular-nums">{formatarCentavos(calculo.totalCentavos)}</b> por mês
        </p>
      }
      principal={{ rotulo: 'Salvar planilha', gravando, disabled: !podeSalvar, aoClicar: salvar }}
    >
      <SecaoDoAssunto {...secao} {...cadastros} erros={erros} />
      <SecaoDasFuncoes {...secao} cargos={cargos} />
      <SecaoDosEncargos {...secao} />
      <SecaoDoFormulario id="insumos" titulo="Insumos e benefícios">
        <CamposDosInsumos insumos={form.insumos} mudar={insumos => secao.mudar({ insumos })} />
        {semValor.length > 0 && (
          <NotaDoFormulario tom="atencao">
            {`Sem valor, e fora do preço: ${emLista(semValor)}. O que a empresa não dá, tire da lista.`}
          </NotaDoFormulario>
        )}
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <CampoForm label="Uniformes por ano" hint="Kits por pessoa.">
            <CampoTexto
              type="number"
              min={0}
              value={form.kitsUniformePorAno || ''}
              aoMudar={kits => secao.mudar({ kitsUniformePorAno: Math.max(0, Math.round(Number(kits)) || 0) })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="preco"
        titulo="Administração e tributos"
        descricao="O que se soma ao custo; os tributos são calculados por dentro do preço."
      >
        <CamposDaCascata cascata={form.cascata} taxaUnicaPct={form.taxaUnicaPct} mudar={secao.mudar} />
        <CamposDosTributos
          tributoPct={form.tributoPct}
          funcoes={form.funcoes}
          trava={trava}
          mudar={tributoPct => secao.mudar({ tributoPct })}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="resumo" titulo="O preço">
        <ResumoDaPlanilha planilha={form} calculo={calculo} />
        <CampoForm label="Observação" hint="Sai no papel.">
          <CaixaDeTexto value={form.observacao} aoMudar={observacao => secao.mudar({ observacao })} />
        </CampoForm>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
