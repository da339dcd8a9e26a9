/*
 * Draws the sections of the contract form where a site's operating plan is edited. The plan is not
 * copied into state: values come from `plano`, and each edit goes up through `mudar` as a partial
 * change, so an edit shows only once the owner hands back a new plan. Item lists go through
 * `ListaRepetivel`, which gets a field-drawing function and a blank-item maker for each kind of
 * item, while loose fields use `camposDoItem` directly. The first section also reports what the
 * plan still lacks and can fill its blanks from a service model; the chosen model is the only
 * state held here.
 */
import { useState } from 'react'
import { estadoDasLeituras, oQueFaltaLer, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  CAMPO_INTEIRO,
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CampoDeLinhas, camposDoItem } from './campos'
import { modelosDeOrdem } from './modelosDeOrdem'
import {
  type AtividadeDaRotina,
  atividadeDaRotina,
  type ContatoDoPlano,
  completarPlanoPeloModelo,
  contatoDoPlano,
  type EpiDoPlano,
  type EquipamentoDoPlano,
  type EtapaDaImplantacao,
  epiDoPlano,
  equipamentoDoPlano,
  etapaDaImplantacao,
  FORNECEDORES,
  MOMENTOS_DA_ROTINA,
  PAPEIS_DO_CONTATO,
  PERIODICIDADES,
  type PlanoOperacional,
  pendenciasDoPlano,
  TIPOS_DE_EPI,
} from './planoOperacional'

/** As entradas do índice do formulário do contrato, na ordem das seções. */
export const SECOES_DO_PLANO = [
  { id: 'plano', titulo: 'Plano do posto' },
  { id: 'epi', titulo: 'EPI e equipamentos' },
  { id: 'rotina', titulo: 'Rotina e implantação' },
  { id: 'contatos', titulo: 'Contatos e prazos' },
  { id: 'riscos', titulo: 'Riscos e regras' },
]

/**
 * Carries just the fields that changed. `Partial` is shallow, so a nested object such as `sla` has
 * to be sent whole.
 */
type Mudar<T> = (mudanca: Partial<T>) => void

/**
 * Handed to `ListaRepetivel` as `campos`, with a `mudar` that takes changes to this one item.
 * Field names are checked by type: `numero` refuses a text field and `texto` refuses a nullable
 * number, so renaming a field of `EpiDoPlano` breaks the build here instead of leaving a dead
 * control.
 */
function camposDoEpi(item: EpiDoPlano, mudar: Mudar<EpiDoPlano>) {
  const { texto, numero, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Nome', 'nome')}
      {escolha('Tipo', 'tipo', TIPOS_DE_EPI)}
      {numero('Por pessoa', 'porPessoa')}
      {numero('Trocar a cada (meses)', 'trocaMeses')}
      {texto('CA', 'ca')}
      {texto('Só para a função', 'funcao')}
    </>
  )
}

/**
 * `quantidade` goes through `numero`, so a cleared box is stored as null and not as zero.
 * `FORNECEDORES` supplies both the key that is stored and the label that is shown.
 */
function camposDoEquipamento(item: EquipamentoDoPlano, mudar: Mudar<EquipamentoDoPlano>) {
  const { texto, numero, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Equipamento', 'nome')}
      {numero('Quantidade', 'quantidade')}
      {escolha('Quem fornece', 'fornece', FORNECEDORES)}
      {texto('Observação', 'observacao')}
    </>
  )
}

/**
 * `momento` and `horario` are both editable because the printed order prefers the time and falls
 * back to the label of the moment: with '08:00' filled in, 'Durante o turno' is not printed.
 */
function camposDaAtividade(item: AtividadeDaRotina, mudar: Mudar<AtividadeDaRotina>) {
  const { texto, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Atividade', 'atividade', CAMPO_INTEIRO)}
      {escolha('Quando', 'momento', MOMENTOS_DA_ROTINA)}
      {texto('Horário', 'horario')}
      {texto('Quem faz', 'funcao')}
    </>
  )
}

/**
 * The deadline and the done mark are drawn by hand because `camposDoItem` makes only text, number
 * and choice controls. `prazo` is a string to the type checker, so `texto` would accept it, but
 * `etapaDaImplantacao` keeps only an ISO day when the plan is read: a typed '12/03' would come
 * back empty.
 */
function camposDaEtapa(item: EtapaDaImplantacao, mudar: Mudar<EtapaDaImplantacao>) {
  const { texto, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Etapa', 'etapa', CAMPO_INTEIRO)}
      {escolha('Quem faz', 'responsavel', FORNECEDORES)}
      <CampoForm label="Até">
        <CampoData value={item.prazo} aoMudar={prazo => mudar({ prazo })} />
      </CampoForm>
      <LinhaDeMarcar checked={item.feita} aoMudar={feita => mudar({ feita })} className="self-end">
        Feita
      </LinhaDeMarcar>
    </>
  )
}

/**
 * Not given straight to the list as its siblings are: the contacts section wraps it so that a note
 * can follow the fields of the same contact. Choosing the `emergencia` role here is one of the two
 * ways to settle the emergency entry of `pendenciasDoPlano`; the on-call phone is the other.
 */
function camposDoContato(item: ContatoDoPlano, mudar: Mudar<ContatoDoPlano>) {
  const { texto, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Nome', 'nome')}
      {escolha('Papel', 'papel', PAPEIS_DO_CONTATO)}
      {texto('Telefone', 'telefone')}
      {texto('E-mail', 'email')}
      {texto('Horário', 'horario')}
    </>
  )
}

/**
 * The same `mudar` serves the lists, the loose fields and the filling from a model, so whoever
 * supplies it must merge each partial change into the current plan and pass the result back as
 * `plano`.
 */
interface Props {
  plano: PlanoOperacional
  mudar: Mudar<PlanoOperacional>
  /** O que se diz ao lado de um contato. */
  notaDoContato?: (contato: ContatoDoPlano) => string | false | undefined
}

/**
 * Filling sends the completed plan as one change, so all the blank parts are filled in a single
 * update and not list by list.
 */
function ComecarPeloModelo({ plano, mudar }: Omit<Props, 'notaDoContato'>) {
  // Quem não pode ler as mudanças da empresa começa pelos modelos do sistema.
  const { data: mudancas, ...leitura } = useCollection('ordens_servico_modelos')
  // Holds the message about what is still to be read, or nothing once the reading is settled. The
  // message also takes the place of the hint under the picker.
  const falta = oQueFaltaLer(estadoDasLeituras(seTiverAcesso(leitura)))
  // No model is offered while something is left to read. Otherwise a system model could be picked
  // before the company's own wording for it, or its removal, had been applied.
  const modelos = falta ? [] : modelosDeOrdem(mudancas)
  const [escolhido, setEscolhido] = useState('')
  // Looked up by id on each render instead of being stored, so a model that leaves the list stops
  // being chosen. With no match this is undefined and the button stays disabled.
  const modelo = modelos.find(({ id }) => id === escolhido)
  // Computed from the plan as it stands in the form, so adding a first risk removes the risks
  // entry at once. The text doubles as the React key, which needs the messages of
  // `pendenciasDoPlano` to stay distinct.
  const faltam = pendenciasDoPlano(plano)
  return (
    <SecaoDoFormulario
      id="plano"
      titulo="Plano do posto"
      descricao="Como o serviço se faz neste contrato. É daqui que as ordens de serviço saem preenchidas."
    >
      {faltam.length > 0 && (
        <NotaDoFormulario tom="atencao">
          <p>Ainda falta no plano:</p>
          <ul className="list-disc pl-5">
            {faltam.map(({ texto }) => (
              <li key={texto}>{texto}</li>
            ))}
          </ul>
        </NotaDoFormulario>
      )}
      <div data-sem-aviso className="flex flex-wrap items-end gap-2">
        <CampoForm
          label="Começar por um modelo de serviço"
          hint={falta ?? 'Só preenche o que está em branco.'}
          className="flex-1 basis-64"
        >
          <Selecao value={escolhido} aoEscolher={setEscolhido} vazio="Escolha" opcoes={modelos} />
        </CampoForm>
        <Botao
          variante="secundario"
          className="mb-5"
          disabled={!modelo}
          onClick={() => modelo && mudar(completarPlanoPeloModelo(plano, modelo))}
        >
          Preencher
        </Botao>
      </div>
    </SecaoDoFormulario>
  )
}

/** O plano operacional no formulário do contrato; o material tem a sua própria seção, com o teto em dinheiro. */
export function SecoesDoPlano({ plano, mudar, notaDoContato }: Props) {
  const doPlano = camposDoItem(plano, mudar)
  // Each edit is spread over the current deadlines because `sla` travels as one value. Changing
  // `respostaHoras` from 2 to 4 while `coberturaFaltaMin` is 60 sends both 4 and 60; sending the
  // changed field alone would drop the 60.
  const doSla = camposDoItem(plano.sla, mudanca => mudar({ sla: { ...plano.sla, ...mudanca } }))
  // The union names string fields only, so `plano[campo]` can feed the text box directly. The text
  // goes up exactly as typed; trimming waits until `planoDoContrato` reads the plan.
  const paragrafo = (label: string, campo: 'regrasDoCliente' | 'prevencao' | 'emergencia') => (
    <CampoForm label={label}>
      <CaixaDeTexto value={plano[campo]} aoMudar={texto => mudar({ [campo]: texto })} />
    </CampoForm>
  )
  const linhas = (label: string, campo: 'riscos' | 'documentosExigidos' | 'treinamentos' | 'indicadores') => (
    <CampoDeLinhas label={label} itens={plano[campo]} mudar={itens => mudar({ [campo]: itens })} />
  )
  // The section ids repeat those of `SECOES_DO_PLANO`, in the same order, with `plano` drawn
  // inside `ComecarPeloModelo`. Change both places together, or an index entry is left without its
  // section.
  return (
    <>
      <ComecarPeloModelo plano={plano} mudar={mudar} />
      <SecaoDoFormulario id="epi" titulo="EPI e equipamentos">
        <ListaRepetivel
          itens={plano.epis}
          mudar={epis => mudar({ epis })}
          novo={epiDoPlano}
          rotuloDeAdicionar="Adicionar EPI ou uniforme"
          vazio="Nenhum EPI nem uniforme na lista."
          campos={camposDoEpi}
          minimo={LARGURA_ESTREITA}
          titulo={({ nome }, posicao) => nome || `Item ${posicao}`}
        />
        <ListaRepetivel
          itens={plano.equipamentos}
          mudar={equipamentos => mudar({ equipamentos })}
          novo={equipamentoDoPlano}
          rotuloDeAdicionar="Adicionar equipamento"
          vazio="Nenhum equipamento na lista."
          campos={camposDoEquipamento}
          minimo={LARGURA_ESTREITA}
          titulo={({ nome }, posicao) => nome || `Equipamento ${posicao}`}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="rotina" titulo="Rotina e implantação">
        <ListaRepetivel
          itens={plano.rotina}
          mudar={rotina => mudar({ rotina })}
          novo={atividadeDaRotina}
          rotuloDeAdicionar="Adicionar atividade"
          vazio="Nenhuma atividade na rotina."
          campos={camposDaAtividade}
          minimo={LARGURA_ESTREITA}
          titulo={({ atividade }, posicao) => atividade || `Atividade ${posicao}`}
        />
        <SubsecaoDoFormulario titulo="Implantação">
          <ListaRepetivel
            itens={plano.implantacao}
            mudar={implantacao => mudar({ implantacao })}
            novo={etapaDaImplantacao}
            rotuloDeAdicionar="Adicionar etapa"
            vazio="Nenhuma etapa de implantação."
            campos={camposDaEtapa}
            minimo={LARGURA_ESTREITA}
            titulo={({ etapa }, posicao) => etapa || `Etapa ${posicao}`}
          />
        </SubsecaoDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="contatos" titulo="Contatos e prazos">
        <ListaRepetivel
          itens={plano.contatos}
          mudar={contatos => mudar({ contatos })}
          novo={contatoDoPlano}
          rotuloDeAdicionar="Adicionar contato"
          vazio="Nenhum contato no cliente."
          campos={(contato, mudarContato) => {
            // A missing function, undefined and false all draw nothing. The question is asked
            // again on each render, so the note follows the contact while it is being edited.
            const nota = notaDoContato?.(contato)
            return (
              <>
                {camposDoContato(contato, mudarContato)}
                {nota && <NotaDoFormulario className={CAMPO_INTEIRO}>{nota}</NotaDoFormulario>}
              </>
            )
          }}
          minimo={LARGURA_ESTREITA}
          titulo={({ nome }, posicao) => nome || `Contato ${posicao}`}
        />
        <GradeDoFormulario>
          {doPlano.texto('Supervisor', 'supervisorNome')}
          {doPlano.texto('Telefone do supervisor', 'supervisorTelefone')}
          {doPlano.texto('Telefone do plantão', 'plantaoTelefone')}
        </GradeDoFormulario>
        <SubsecaoDoFormulario titulo="Prazos de atendimento (SLA)">
          <GradeDoFormulario>
            {doSla.numero('Responder em (horas)', 'respostaHoras')}
            {doSla.numero('Cobrir uma falta em (minutos)', 'coberturaFaltaMin')}
            {doSla.escolha('Supervisão no posto', 'supervisao', PERIODICIDADES, 'Não combinada')}
            {doSla.escolha('Relatórios', 'relatorio', PERIODICIDADES, 'Não combinados')}
          </GradeDoFormulario>
        </SubsecaoDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="riscos" titulo="Riscos e regras">
        {linhas('Riscos da atividade', 'riscos')}
        {paragrafo('Prevenção', 'prevencao')}
        {paragrafo('Em caso de emergência', 'emergencia')}
        {paragrafo('Regras do cliente', 'regrasDoCliente')}
        {linhas('Documentos exigidos', 'documentosExigidos')}
        {linhas('Treinamentos', 'treinamentos')}
        {linhas('Indicadores', 'indicadores')}
      </SecaoDoFormulario>
    </>
  )
}
