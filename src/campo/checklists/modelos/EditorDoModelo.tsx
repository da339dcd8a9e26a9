/*
 * Edits a checklist model in a windowed form with four sections, for a new model, an existing one
 * or a copy. The whole form lives in one draft, and the fields and item rows change it through
 * small merges, so nothing is stored until the user saves. Saving waits for the team, post and
 * client lists, then checks the form, hands it to salvarModelo together with the names looked up
 * in those lists, and closes the window only if that gave a result. Ready-made models and pasted
 * lists only fill the draft.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { pessoaOpcoes } from '@/cadastro/equipe/pessoaOpcoes'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type ItemDoChecklist, itensDoTexto, lerItem, type ModeloChecklist } from '../checklistMotor'
import { EscolhaDosDias } from './EscolhaDosDias'
import {
  errosDoModelo,
  type FormularioDoModelo,
  formularioDoModelo,
  itemNovo,
  itensComNome,
  novoIdDeItem,
} from './formularioDoModelo'
import { ItemDoModelo } from './ItemDoModelo'
import { CATEGORIAS_DOS_MODELOS_PRONTOS, MODELOS_PRONTOS } from './modelosProntos'
import { imprimirPlacaDoQr } from './placaDoQr'
import { salvarModelo } from './salvarModelo'

interface Props {
  /** Nulo para um modelo novo. */
  modelo: ModeloChecklist | null
  /** Abre uma cópia, que se salva como modelo novo. */
  duplicar?: boolean
  /**
   * Called after a save that gave a result, and also handed to the window for closing without
   * saving.
   */
  aoFechar: () => void
}

/**
 * The ids repeat those of the SecaoDoFormulario blocks rendered below, so change both together.
 */
const SECOES = [
  { id: 'modelo', titulo: 'O checklist' },
  { id: 'itens', titulo: 'Itens' },
  { id: 'rotina', titulo: 'Onde e quando' },
  { id: 'provas', titulo: 'Provas e envio' },
]

/**
 * Gives null for an empty id, an id that is not in the list, or an entry without a name, which
 * lets callers chain fallbacks with ??.
 */
const nomeDe = (lista: readonly { id: string; nome?: string }[], id: string): string | null =>
  lista.find(item => item.id === id)?.nome ?? null

/**
 * The draft is built from the props by the initialiser given to useRascunho. The list mounts a new
 * editor for each opening, so every opening starts from a new draft.
 */
export function EditorDoModelo({ modelo, duplicar = false, aoFechar }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const quadro = useQuadroDaEquipe()
  const dosPostos = usePostosVisiveis()
  const dosClientes = useCollection('clientes')
  // Same order as the three reads above. Swapping two of them would look up names in the wrong
  // list.
  const [pessoas, postos, clientes] = [quadro.data, dosPostos.data, dosClientes.data]
  // Besides the current form, the draft gives salvo, which goes to salvarModelo as the state at
  // opening, and alterado, which tells the window that there are changes.
  const { form, mudar: setForm, salvo, alterado } = useRascunho(() => formularioDoModelo(modelo, duplicar))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoModelo(form))
  const { gravar, gravando } = useGravacao({ frase: erro => `O modelo não foi salvo: ${motivoDoErro(erro)}` })
  // Id of the one item row that is unfolded, or an empty string when all are folded. Opening a row
  // therefore folds the one open before.
  const [aberto, setAberto] = useState('')
  const [imprimindo, setImprimindo] = useState(false)
  // Null for a new model and for a copy, even though the copy arrives with the id of its source.
  // Keeping that id would make the save point at the source. It also decides the title, whether
  // ready-made models are offered and whether the plate can be printed.
  const id = duplicar ? null : (modelo?.id ?? null)
  // Merges into the latest draft, so two changes to different fields in the same tick both
  // survive.
  const mudar = (mudanca: Partial<FormularioDoModelo>) => setForm(antes => ({ ...antes, ...mudanca }))
  const { itens } = form

  // Finds the item by id and not by position, so ids must be unique within a model: two items with
  // the same id would both take the change.
  const mudarItem = (itemId: string, mudanca: Partial<ItemDoChecklist>) =>
    setForm(antes => ({
      ...antes,
      itens: antes.itens.map(item => (item.id === itemId ? { ...item, ...mudanca } : item)),
    }))

  // Inserts at the given place, by default at the end, and unfolds the new row. Copying the item
  // at index 1 passes 2, so the copy lands right below its source and the later ones move down.
  function acrescentar(novo: ItemDoChecklist, lugar = itens.length) {
    mudar({ itens: itens.toSpliced(lugar, 0, novo) })
    setAberto(novo.id)
  }

  async function colarLista() {
    const colado = await pedirTexto({
      titulo: 'Colar uma lista',
      rotulo: 'Um item por linha',
      ajuda: 'Uma linha que termina com dois-pontos abre uma área. Um "!" no começo marca um item crítico.',
      placeholder: 'Portaria:\nLuzes acesas\n!Portão trancado',
      confirmar: 'Acrescentar',
      minimo: 1,
    })
    // Null means the question was dismissed, and the draft stays as it was.
    if (colado === null) return
    // Each pasted line gets a new id of its own, because the rows, mudarItem and the unfolded
    // state all tell items apart by id.
    const novos = itensDoTexto(colado).map(item => lerItem({ ...item, id: novoIdDeItem() }))
    // Reads the draft through the updater because it may have changed while the question was open.
    // The items that itensComNome leaves out are dropped, so a row still without a name does not
    // stay above the pasted ones.
    setForm(antes => ({ ...antes, itens: [...itensComNome(antes), ...novos] }))
  }

  async function usarPronto(prontoId: string) {
    // The blank choice comes as an empty id that matches no ready-made model, so pronto is
    // undefined and the rest of the method takes that as starting from nothing.
    const pronto = MODELOS_PRONTOS.find(um => um.id === prontoId)
    // Asks only when there are named items to lose. With none, the left side is already true and
    // the question never opens.
    const troca =
      !itensComNome(form).length ||
      (await pedirConfirmacao({
        titulo: pronto ? 'Trocar os itens pelos do modelo pronto?' : 'Começar em branco?',
        mensagem: 'Os que estão aqui saem.',
        confirmar: pronto ? 'Trocar' : 'Tirar os itens',
      }))
    if (!troca) return
    // A name already typed wins over the ready-made one, and starting blank keeps both name and
    // target. The items array is the ready-made model's own, not a copy, so item edits must go on
    // building new arrays and objects, as map, with and toSpliced do here; changing it in place
    // would alter the shared list.
    setForm(antes => ({
      ...antes,
      nome: antes.nome.trim() || !pronto ? antes.nome : pronto.nome,
      meta: pronto ? String(pronto.meta) : antes.meta,
      itens: pronto?.itens ?? [],
      modeloProntoId: pronto?.id ?? null,
    }))
  }

  async function imprimirPlaca() {
    setImprimindo(true)
    // The post's name wins over the client's, and the text is empty when neither is chosen or
    // found.
    const onde = nomeDe(postos, form.postoId) ?? nomeDe(clientes, form.clienteId) ?? ''
    // The id is present here because the button that calls this is disabled while the model has
    // none.
    const erro = await imprimirPlacaDoQr(id!, onde)
    if (erro) notify(erro, 'error')
    setImprimindo(false)
  }

  // Takes the form as an argument, so the names match the form that salvarModelo passes in. An id
  // missing from its list gives null.
  const nomesDe = ({ funcionarioId, clienteId, postoId }: FormularioDoModelo) => ({
    funcionarioNome: nomeDe(pessoas, funcionarioId),
    clienteNome: nomeDe(clientes, clienteId),
    postoNome: nomeDe(postos, postoId),
  })

  // O modelo guarda os nomes: o que se duplica antes de eles chegarem ficaria sem lugar.
  const salvarLido = useDepoisDeLer(estadoDasLeituras(quadro, dosPostos, dosClientes), async () => {
    // Checks the form as it stands once the lists have arrived, not as it was at the click, so
    // edits made during the wait count. Returning null leaves the window open.
    if (cobrarErros() || !ator) return null
    // This is only a notice: the save goes on after it.
    if (form.enviarAoCliente && !form.clienteId && !form.postoId)
      notify('Sem cliente no modelo, o relatório vai ao cliente do posto onde o checklist for feito.')
    return salvarModelo(ator, { id, form, aoAbrir: salvo, nomesDe })
  })

  async function salvar() {
    // A null from salvarLido keeps the window and the draft, so the user can correct the fields
    // and try again.
    if (await gravar(salvarLido)) aoFechar()
  }

  // Moving an item swaps it with its neighbour in two steps: with [a, b, c], i = 1 and a step of
  // 1, the first with gives [a, c, c] and the second [a, c, b]. No bounds are checked here;
  // ItemDoModelo disables the up button on the first row and the down button on the last. Rows are
  // keyed by item id, so what a row keeps in its own state moves along with it.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={id ? 'Checklist' : undefined}
      titulo={id ? (modelo?.nome ?? '') : 'Novo checklist'}
      secoes={SECOES}
      principal={{ rotulo: 'Salvar modelo', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="modelo" titulo="O checklist">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto maxLength={200} value={form.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm label="Meta (%)" hint="Sem meta, a nota boa começa em 90%.">
            <CampoTexto inputMode="numeric" value={form.meta} aoMudar={meta => mudar({ meta })} />
          </CampoForm>
          {!id && (
            <CampoForm label="Partir de um modelo pronto" className={CAMPO_INTEIRO}>
              <Selecao
                value={form.modeloProntoId ?? ''}
                aoEscolher={prontoId => void usarPronto(prontoId)}
                vazio="Começar em branco"
              >
                {CATEGORIAS_DOS_MODELOS_PRONTOS.map(categoria => (
                  <optgroup key={categoria} label={categoria}>
                    {MODELOS_PRONTOS.filter(pronto => pronto.categoria === categoria).map(pronto => (
                      <option key={pronto.id} value={pronto.id}>
                        {pronto.nome}
                      </option>
                    ))}
                  </optgroup>
                ))}
              </Selecao>
            </CampoForm>
          )}
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="itens" titulo={`Itens (${itens.length})`}>
        <ol className="flex flex-col gap-2">
          {itens.map((item, i) => (
            <ItemDoModelo
              key={item.id}
              item={item}
              posicao={i}
              ultimo={i === itens.length - 1}
              aberto={aberto === item.id}
              aoAbrir={() => setAberto(aberto === item.id ? '' : item.id)}
              mudar={mudanca => mudarItem(item.id, mudanca)}
              aoMover={passo => mudar({ itens: itens.with(i, itens[i + passo]!).with(i + passo, item) })}
              aoCopiar={() => acrescentar({ ...item, id: novoIdDeItem() }, i + 1)}
              aoTirar={() => mudar({ itens: itens.toSpliced(i, 1) })}
            />
          ))}
        </ol>
        <GrupoForm label="Acrescentar" required error={erros.itens}>
          <div className="flex flex-wrap gap-2">
            <Botao variante="secundario" onClick={() => acrescentar(itemNovo(itens.at(-1)?.secao))}>
              Novo item
            </Botao>
            <Botao variante="secundario" onClick={colarLista}>
              Colar uma lista
            </Botao>
          </div>
        </GrupoForm>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="rotina" titulo="Onde e quando">
        <GradeDoFormulario>
          <CampoForm label="Posto">
            <Selecao
              value={form.postoId}
              aoEscolher={postoId => mudar({ postoId })}
              vazio="Sem posto"
              opcoes={postosAtivos(postos, form.postoId)}
              ordenar
            />
          </CampoForm>
          <CampoForm label="Cliente">
            <Selecao
              value={form.clienteId}
              aoEscolher={clienteId => mudar({ clienteId })}
              vazio="Sem cliente"
              opcoes={clientes}
              ordenar
            />
          </CampoForm>
          <CampoForm label="Responsável">
            <SeletorPessoa
              opcoes={pessoaOpcoes(pessoas, { incluirInativos: false })}
              valor={form.funcionarioId}
              aoMudar={funcionarioId => mudar({ funcionarioId })}
              permiteVazio
              rotulo="Responsável"
            />
          </CampoForm>
          <CampoForm label="Fazer até" hint="Depois desta hora, conta como atraso.">
            <CampoHora value={form.horaLimite} aoMudar={horaLimite => mudar({ horaLimite })} />
          </CampoForm>
          <GrupoForm label="Dias" hint="Nenhum marcado: todo dia." className={CAMPO_INTEIRO}>
            <EscolhaDosDias dias={form.diasSemana} aoMudar={diasSemana => mudar({ diasSemana })} />
          </GrupoForm>
        </GradeDoFormulario>
        <LinhaDeMarcar
          checked={form.paraVisita}
          aoMudar={paraVisita => mudar({ paraVisita })}
          detalhe="Não aparece como rotina do posto."
        >
          Usado na rota de visita do supervisor
        </LinhaDeMarcar>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="provas" titulo="Provas e envio">
        <div>
          <LinhaDeMarcar checked={form.exigirAssinatura} aoMudar={exigirAssinatura => mudar({ exigirAssinatura })}>
            Quem preenche assina no fim
          </LinhaDeMarcar>
          <LinhaDeMarcar
            checked={form.exigirQr}
            aoMudar={exigirQr => mudar({ exigirQr })}
            detalhe="A placa fica no local; o código dela só vale para este checklist."
          >
            Ler o QR do local antes de começar
          </LinhaDeMarcar>
          <LinhaDeMarcar
            checked={form.enviarAoCliente}
            aoMudar={enviarAoCliente => mudar({ enviarAoCliente })}
            detalhe='Assim que o checklist chega, a quem recebe "Relatório do checklist" no cadastro do cliente.'
          >
            Mandar o relatório ao cliente
          </LinhaDeMarcar>
        </div>
        {form.exigirQr && (
          <Botao
            variante="secundario"
            className="self-start"
            icone={<Printer aria-hidden size={16} />}
            disabled={!id || imprimindo}
            title={id ? undefined : 'Salve o modelo para imprimir a placa dele.'}
            onClick={imprimirPlaca}
          >
            Imprimir a placa do QR
          </Botao>
        )}
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
