/*
 * Lets the user browse payslip models, preview them with sample data and, with permission, create,
 * edit or delete the company's own. The open id picks the model, its base supplies the sample's
 * type, and the chosen company supplies the branding. The editing window works on a copy; saving
 * merges that copy with what is now stored and writes the whole list back. Deletion first looks up
 * where the model is the default, so that the confirmation can say what will change.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contrachequeDeExemplo } from '../contrachequeDeExemplo'
import { empresaDoContracheque } from '../contrachequeDoMes'
import { TODAS_AS_EMPRESAS, usosDoModelo } from '../papel/configDeContracheques'
import { MODELO_PADRAO, modeloDeContracheque } from '../papel/modelos'
import {
  acharModelo,
  type ModeloDaEmpresa,
  modeloDeFabrica,
  modelosPorGrupo,
  normalizarEstilo,
} from '../papel/modelosDaEmpresa'
import { JanelaDoModelo } from './JanelaDoModelo'
import { PreviaNoModelo } from './PreviaNoModelo'
import { TIPOS_DA_CENTRAL, type TipoDaCentral } from './tiposDaCentral'
import type { PropsDaAba } from './useCadastros'

/**
 * The list of uses decides the message: with none, the text says that no payslip depends on the
 * model. The company detail is left out when no name is known.
 */
const confirmarQueApaga = (nome: string, usos: readonly string[], empresa?: string) =>
  pedirConfirmacao({
    titulo: `Apagar o modelo "${nome}"?`,
    tom: 'perigo',
    mensagem: usos.length
      ? ['Ele é o padrão de:', ...usos.map(uso => `• ${uso}`), 'Esses voltam para o modelo de fábrica.'].join('\n')
      : 'Ele não é o padrão de nenhum contracheque: sai só da lista de modelos da empresa.',
    detalhes: empresa ? [{ rotulo: 'Empresa', valor: empresa }] : [],
    confirmar: 'Apagar o modelo',
    cancelar: 'Manter',
  })

interface PropsDaLista {
  daEmpresa: readonly ModeloDaEmpresa[]
  aberto: string
  aoAbrir: (id: string) => void
}

function ListaDeModelos({ daEmpresa, aberto, aoAbrir }: PropsDaLista) {
  return (
    <nav
      aria-label="Modelos"
      className="max-h-48 space-y-3 overflow-y-auto rounded-lg border border-slate-200 bg-white p-2 md:max-h-none"
    >
      {modelosPorGrupo(daEmpresa).map(({ grupo, modelos }) => (
        <section key={grupo}>
          <h2 className="mb-1 px-2 text-xs font-semibold text-slate-500">{grupo}</h2>
          {modelos.map(({ id, rotulo }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === aberto}
              onClick={() => aoAbrir(id)}
              className="block w-full truncate rounded-md px-2 py-1 text-left text-sm hover:bg-slate-50 aria-pressed:bg-marca-50 aria-pressed:font-medium aria-pressed:text-marca-800"
            >
              {rotulo}
            </button>
          ))}
        </section>
      ))}
    </nav>
  )
}

/**
 * A model with estilo is treated as the company's own: only then do Apagar and Editar appear.
 * Creating from the open model needs only podeMexer, so it also works on a factory one.
 */
export function AbaDosModelos({ cadastros: { empresas }, ajustes, podeMexer }: PropsDaAba) {
  const notify = useToast()
  const { empresaSelecionada } = useEmpresa()
  const [aberto, setAberto] = useState(MODELO_PADRAO)
  // An empty selection falls through to the first company; with no companies the value is
  // undefined and the sample is built without one.
  const [empresaId, setEmpresaId] = useState(empresaSelecionada || empresas[0]?.id)
  // Holds the model as it was when the window opened. Besides opening the window, it is the
  // starting point for the merge in salvar, so it must not be replaced by the edited version while
  // the window is open.
  const [emEdicao, setEmEdicao] = useState<ModeloDaEmpresa | null>(null)
  const { modelos = [] } = ajustes.cfg
  // An id that no longer matches a model, such as one deleted elsewhere while open, shows the
  // monthly factory model instead of breaking the screen.
  const modelo = acharModelo(aberto, modelos) ?? modeloDeFabrica('mensal')
  // Both assertions are preconditions: base must name an existing factory model, and that model
  // must list at least one type, whose first entry sets the kind of sample.
  const base = modeloDeContracheque(modelo.base)!
  const empresaPor = (id?: string) => empresas.find(empresa => empresa.id === id)
  const exemplo = contrachequeDeExemplo(base.tipos[0]!, empresaDoContracheque(empresaPor(empresaId)))
  // Gives the window a normalised estilo even when the open model has none. A new model is this
  // same object with a fresh id and an empty name, so it inherits base and style.
  const editavel = { ...modelo, estilo: normalizarEstilo(modelo.estilo) }
  const menos = (id: string) => modelos.filter(outro => outro.id !== id)

  // An existing model goes through a merge of three versions: as opened, as edited and as stored
  // now. A new id has no stored version and is written as it came. A failure in the merge or the
  // save rejects the promise given to aoSalvar, and the selection does not move.
  async function salvar(novo: ModeloDaEmpresa) {
    const guardado = modelos.find(({ id }) => id === novo.id)
    const junto = guardado && emEdicao ? juntarOuRecusar(emEdicao, novo, guardado) : novo
    // The list is saved whole, so the other models must go along. The list that was read is passed
    // as well, as the state this change started from.
    await ajustes.salvarModelos([...menos(novo.id), junto], modelos)
    setAberto(novo.id)
  }

  // Uses are collected before the question because they are part of its text. A type unknown to
  // the central shows its raw id, and a company not in the register shows as "outra empresa".
  async function apagar() {
    const usos = usosDoModelo(ajustes.cfg, modelo.id).map(({ onde, tipo }) => {
      const quem = onde === TODAS_AS_EMPRESAS ? 'todas as empresas' : (empresaPor(onde)?.nome ?? 'outra empresa')
      return `${TIPOS_DA_CENTRAL[tipo as TipoDaCentral]?.rotulo ?? tipo} — ${quem}`
    })
    if (!(await confirmarQueApaga(modelo.nome, usos, empresaPor(empresaId)?.nome))) return
    try {
      // Only the shortened list is handed over; the defaults that point to this model are not
      // touched here. AbaDosTipos recognises such a leftover id as a deleted model.
      await ajustes.salvarModelos(menos(modelo.id), modelos)
      setAberto(MODELO_PADRAO)
      notify('Modelo apagado.')
    } catch (erro) {
      notify(mensagemDeErro(erro, 'apagar o modelo'), 'error')
    }
  }

  return (
    <div className="grid items-start gap-4 md:grid-cols-[16rem_1fr]">
      <ListaDeModelos daEmpresa={modelos} aberto={modelo.id} aoAbrir={setAberto} />
      <div className="min-w-0 space-y-3">
        <div>
          <h2 className="font-semibold text-slate-900">{modelo.nome}</h2>
          <p className="text-sm text-slate-600">
            {modelo.estilo ? `Feito a partir do modelo ${base.nome}.` : base.paraQue} {base.formato}.
          </p>
        </div>
        <div className="flex flex-wrap items-end gap-2">
          <CampoForm label="Exemplo com a marca de" className="mr-auto w-72 max-w-full">
            <Selecao value={empresaId} aoEscolher={setEmpresaId} opcoes={empresas} />
          </CampoForm>
          {podeMexer && modelo.estilo && (
            <>
              <Botao variante="secundario" icone={<Trash2 size={16} />} onClick={apagar}>
                Apagar
              </Botao>
              <Botao variante="secundario" icone={<Pencil size={16} />} onClick={() => setEmEdicao(editavel)}>
                Editar
              </Botao>
            </>
          )}
          {podeMexer && (
            <Botao
              icone={<Plus size={16} />}
              onClick={() => setEmEdicao({ ...editavel, id: `empresa-${novoId(10)}`, nome: '' })}
            >
              Criar um modelo a partir deste
            </Botao>
          )}
        </div>
        <PreviaNoModelo modelo={modelo} doc={exemplo} />
      </div>
      {emEdicao && (
        <JanelaDoModelo inicial={emEdicao} exemplo={exemplo} aoSalvar={salvar} aoFechar={() => setEmEdicao(null)} />
      )}
    </div>
  )
}
