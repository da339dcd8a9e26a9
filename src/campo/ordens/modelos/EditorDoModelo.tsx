/*
 * Shows the window in which an order model is created or changed. The fields write to a draft made
 * from the model, never to the model itself, which stays as it was opened and goes to gravarModelo
 * beside the draft. Saving passes first through the form's errors and then through gravar; the
 * footer's other action passes through a confirmation instead. Either way the window closes by
 * itself only when gravar reports success, so a failure leaves what was typed on the screen.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CampoDeLinhas } from '../../plano/campos'
import { type CampoExtra, type ModeloDeOrdem, TIPOS_DE_CAMPO } from '../../plano/modelosDeOrdem'
import { NATUREZAS } from '../../plano/modelosProntos'
import { desativarModelo, errosDoModelo, gravarModelo, voltarAoPadrao } from './gravarModelo'

/**
 * The ids and titles are repeated by the SecaoDoFormulario blocks below; change one side and the
 * other has to follow.
 */
const SECOES = [
  { id: 'modelo', titulo: 'O serviço' },
  { id: 'como', titulo: 'Como se faz' },
  { id: 'conferencia', titulo: 'Conferência' },
  { id: 'campos', titulo: 'Campos a mais' },
]

/**
 * opcoes starts as an empty list even for a text field, so that switching the type to 'escolha'
 * finds something to edit.
 */
const campoNovo = (): CampoExtra => ({ id: novoId(), rotulo: '', tipo: 'texto', obrigatorio: false, opcoes: [] })

/**
 * Draws one row of the extra fields, sending up only the key that changed. Leaving 'escolha' hides
 * the options but sends just the new type, without clearing the ones already written.
 */
const camposDoExtra = (campo: CampoExtra, mudar: (mudanca: Partial<CampoExtra>) => void) => (
  <>
    <CampoForm label="Nome do campo">
      <CampoTexto maxLength={120} value={campo.rotulo} aoMudar={rotulo => mudar({ rotulo })} />
    </CampoForm>
    <CampoForm label="Tipo">
      <Selecao value={campo.tipo} aoEscolher={tipo => mudar({ tipo })} opcoes={TIPOS_DE_CAMPO} />
    </CampoForm>
    {campo.tipo === 'escolha' && (
      <CampoDeLinhas label="Opções" itens={campo.opcoes} mudar={opcoes => mudar({ opcoes })} hint="Uma por linha." />
    )}
    <LinhaDeMarcar checked={campo.obrigatorio} aoMudar={obrigatorio => mudar({ obrigatorio })}>
      Obrigatório
    </LinhaDeMarcar>
  </>
)

interface Props {
  /**
   * A blank nome marks a model that is still to be created.
   */
  modelo: ModeloDeOrdem
  /** É do sistema, e a empresa mudou o texto dele. */
  editado: boolean
  /**
   * Called when the user closes the window, and also after a save, a deactivation or a return to
   * the default that went through.
   */
  aoFechar: () => void
}

/** Os itens da conferência do modelo não têm `id`; a lista que se edita precisa de um. */
const paraEditar = (modelo: ModeloDeOrdem) => ({
  ...modelo,
  checklist: modelo.checklist.map((item, i) => ({ ...item, id: String(i) })),
})

export function EditorDoModelo({ modelo, editado, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  // The draft comes from paraEditar, so its checklist rows have ids '0', '1' and so on, taken from
  // their position. Rows added later get theirs from novoId, which keeps them apart from the
  // loaded ones.
  const { form, mudar: trocar, alterado } = useRascunho(() => paraEditar(modelo))
  // Checks the draft as it stands, not the model that was opened.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoModelo(form))
  // Merges onto the latest draft, so two changes in a row do not erase each other. The merge is
  // shallow: a nested value such as sla has to come whole.
  const mudar = (mudanca: Partial<typeof form>) => trocar(antes => ({ ...antes, ...mudanca }))
  // Only a system model the company has rewritten has a default to go back to. With editado true
  // and proprio false the footer offers the return; a company's own model, or a system one left
  // untouched, is offered deactivation.
  const volta = editado && !modelo.proprio
  // Looks at the name the model came with and not at the draft, so typing a name into a new model
  // does not bring up a button to deactivate what was never saved.
  const existe = modelo.nome !== ''

  // One path for both footer actions: volta picks the question here and the write below, and the
  // two must keep agreeing, or the user would confirm one thing and get the other.
  async function outraAcao() {
    const sim = await pedirConfirmacao(
      volta
        ? {
            titulo: 'Voltar ao texto padrão?',
            mensagem: 'O texto que a empresa escreveu neste modelo sai, e o padrão do sistema volta.',
            confirmar: 'Voltar ao padrão',
          }
        : {
            titulo: 'Desativar este modelo?',
            mensagem: 'Ele some da lista de escolha. As ordens já abertas não mudam.',
            confirmar: 'Desativar',
          },
    )
    // Without a yes, gravar is not even called.
    if (sim && (await gravar(() => (volta ? voltarAoPadrao(modelo) : desativarModelo(modelo)), 'mudar o modelo')))
      aoFechar()
  }

  // Zero shows as an empty box, and an empty or unreadable entry goes back to 0. Spreading
  // form.sla keeps the other hour: with 4 to respond, typing 48 to resolve gives 4 and 48. Both
  // boxes show the same error, since it belongs to the pair.
  const horas = (label: string, campo: 'respostaHoras' | 'solucaoHoras') => (
    <CampoForm label={label} required error={erros.sla}>
      <CampoTexto
        type="number"
        min={0}
        value={form.sla[campo] || ''}
        aoMudar={texto => mudar({ sla: { ...form.sla, [campo]: Number(texto) || 0 } })}
      />
    </CampoForm>
  )

  // The heading uses the name from the opened model, so it does not change while the user types a
  // new one.
  return (
    <FormularioEmJanela
      tipo={existe ? 'Modelo de ordem de serviço' : undefined}
      titulo={modelo.nome || 'Novo modelo'}
      secoes={SECOES}
      alterada={alterado}
      aoFechar={aoFechar}
      rodape={
        existe && (
          <Botao variante="fantasma" disabled={gravando} onClick={() => void outraAcao()}>
            {volta ? 'Voltar ao padrão' : 'Desativar'}
          </Botao>
        )
      }
      principal={{
        rotulo: 'Gravar modelo',
        gravando,
        // cobrarErros comes first and stops everything when it finds something, so an invalid
        // draft does not reach gravarModelo. The draft handed over still has the row ids that the
        // model's checklist lacks.
        aoClicar: async () => {
          if (!cobrarErros() && (await gravar(() => gravarModelo(modelo, form), 'gravar o modelo'))) aoFechar()
        },
      }}
    >
      <SecaoDoFormulario id="modelo" titulo="O serviço">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm label="Espécie de serviço">
            <Selecao value={form.natureza} aoEscolher={natureza => mudar({ natureza })} opcoes={NATUREZAS} />
          </CampoForm>
          {horas('Responder em (horas)', 'respostaHoras')}
          {horas('Resolver em (horas)', 'solucaoHoras')}
          <CampoForm label="O que será feito" className={CAMPO_INTEIRO}>
            <CaixaDeTexto rows={4} maxLength={5000} value={form.escopo} aoMudar={escopo => mudar({ escopo })} />
          </CampoForm>
          <CampoForm label="Garantias" className={CAMPO_INTEIRO}>
            <CaixaDeTexto maxLength={2000} value={form.garantias} aoMudar={garantias => mudar({ garantias })} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="como" titulo="Como se faz">
        <CampoDeLinhas label="Passo a passo" itens={form.instrucoes} mudar={instrucoes => mudar({ instrucoes })} />
        <GradeDoFormulario>
          <CampoDeLinhas label="Riscos" itens={form.riscos} mudar={riscos => mudar({ riscos })} />
          <CampoDeLinhas label="EPI" itens={form.epis} mudar={epis => mudar({ epis })} />
          <CampoDeLinhas label="Material" itens={form.materiais} mudar={materiais => mudar({ materiais })} />
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="conferencia" titulo="Conferência">
        <ListaRepetivel
          itens={form.checklist}
          mudar={checklist => mudar({ checklist })}
          novo={() => ({ id: novoId(), texto: '', obrigatorio: true })}
          rotuloDeAdicionar="Adicionar item"
          vazio="Nada a conferir antes de entregar."
          titulo={({ texto }, posicao) => texto || `Item ${posicao}`}
          campos={(item, mudarItem) => (
            <>
              <CampoForm label="O que se confere" className={CAMPO_INTEIRO}>
                <CampoTexto maxLength={300} value={item.texto} aoMudar={texto => mudarItem({ texto })} />
              </CampoForm>
              <LinhaDeMarcar checked={item.obrigatorio} aoMudar={obrigatorio => mudarItem({ obrigatorio })}>
                Obrigatório
              </LinhaDeMarcar>
            </>
          )}
        />
        <div>
          <LinhaDeMarcar checked={form.exigeFotos} aoMudar={exigeFotos => mudar({ exigeFotos })}>
            Pede ao menos uma foto de depois
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={form.exigeAceite} aoMudar={exigeAceite => mudar({ exigeAceite })}>
            Pede o aceite do cliente
          </LinhaDeMarcar>
        </div>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="campos" titulo="Campos a mais" descricao="O que só este serviço pergunta.">
        <ListaRepetivel
          itens={form.campos}
          mudar={campos => mudar({ campos })}
          novo={campoNovo}
          rotuloDeAdicionar="Adicionar campo"
          vazio="Nenhum campo a mais."
          campos={camposDoExtra}
          titulo={({ rotulo }, posicao) => rotulo || `Campo ${posicao}`}
        />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
