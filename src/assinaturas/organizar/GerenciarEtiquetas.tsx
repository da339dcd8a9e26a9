/*
 * Lets the user create, edit and delete tags through one form placed above the list. The same form
 * state serves a new tag and an existing one, and editada tells them apart. Saving runs the text
 * through conferirEtiqueta, then through gravar, and ends in addItem or gravarEdicao; the form is
 * cleared after a successful write. The list itself is not kept here: it comes in as a prop, and
 * the duplicate check uses that same prop. Validation messages and write failures share one error
 * state and one notice.
 */
import { Check, Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { CorDaEtiqueta, EtiquetaDeAssinatura } from '../tipos'
import { CORES_DA_ETIQUETA, conferirEtiqueta, NOME_DA_ETIQUETA } from './etiquetas'
import { SeloDaEtiqueta } from './SeloDaEtiqueta'

const COLECAO = 'assinaturas_etiquetas'
/**
 * Object.entries types its keys as plain strings, so the cast gives the colour type back. The
 * order of the keys in CORES_DA_ETIQUETA becomes the order of the swatches, cinza first and roxo
 * last.
 */
const CORES = Object.entries(CORES_DA_ETIQUETA) as [CorDaEtiqueta, (typeof CORES_DA_ETIQUETA)[CorDaEtiqueta]][]

/**
 * What the form holds. editada keeps the whole tag as it was when the pencil was clicked, not just
 * its id, because salvar passes the old name and colour to gravarEdicao along with the new ones.
 */
interface Formulario {
  /** Nula, é uma etiqueta nova. */
  editada: EtiquetaDeAssinatura | null
  nome: string
  cor: CorDaEtiqueta
}

/**
 * Serves both as the initial state and as the value for every reset. It is one shared object, so
 * changes to the form must go on building a new object by spreading and not write into it.
 */
const EM_BRANCO: Formulario = { editada: null, nome: '', cor: 'azul' }

interface PropsDaCor {
  valor: CorDaEtiqueta
  aoEscolher: (cor: CorDaEtiqueta) => void
}

/**
 * Real radio inputs, hidden from view but still focusable, sit inside coloured labels. The shared
 * name makes them one group for the browser, so the arrow keys move between colours. The chosen
 * one gets a ring and a tick, so the choice does not rest on colour alone.
 */
const EscolhaDaCor = ({ valor, aoEscolher }: PropsDaCor) => (
  <div role="radiogroup" aria-label="Cor da etiqueta" className="flex flex-wrap gap-2">
    {CORES.map(([cor, { rotulo, amostra }]) => (
      <label
        key={cor}
        title={rotulo}
        className={juntarClasses(
          'flex size-8 cursor-pointer items-center justify-center rounded-md text-white has-focus-visible:outline-2',
          amostra,
          cor === valor && 'ring-2 ring-slate-900 ring-offset-2',
        )}
      >
        <input
          type="radio"
          name="cor-da-etiqueta"
          aria-label={rotulo}
          className="sr-only"
          checked={cor === valor}
          onChange={() => aoEscolher(cor)}
        />
        {cor === valor && <Check aria-hidden size={16} />}
      </label>
    ))}
  </div>
)

export function GerenciarEtiquetas({ etiquetas }: { etiquetas: readonly EtiquetaDeAssinatura[] }) {
  const { ator } = useAuth()
  // Without an actor the answer is false, so the creation form stays hidden until there is one.
  const podeCriar = !!ator && atorPode(ator, 'inserir')
  const [form, setForm] = useState(EM_BRANCO)
  // The id of the row that is asking for confirmation. Being a single value, it allows one open
  // question at a time: clicking the bin of another tag moves the question there.
  const [aApagar, setAApagar] = useState('')
  const [erro, setErro] = useState('')
  const { editada, nome, cor } = form
  const { gravar, gravando } = useGravacao({
    mostrarErro: setErro,
    // oQue is the label given to gravar, so a failed save begins "Não consegui gravar a etiqueta:"
    // followed by the reason.
    frase: (falha, oQue) => `Não consegui ${oQue}: ${mensagemDeErro(falha, oQue)}`,
  })

  // Changes what the form is about and drops the old message with it, so an error about one tag
  // does not stay on screen beside another. Typing goes through setForm directly and leaves the
  // message in place.
  function preencher(novo: Formulario) {
    setForm(novo)
    setErro('')
  }

  async function salvar() {
    // The Enter key calls salvar without passing through the disabled button, so the blank name
    // has to be stopped here as well.
    if (!nome.trim()) return
    // The id of the tag being edited is passed so that it does not count as a duplicate of itself;
    // a new tag passes null and is compared with the whole list.
    const conferida = conferirEtiqueta(nome, cor, etiquetas, editada?.id ?? null)
    if (conferida.erro !== undefined) return setErro(conferida.erro)
    const salvou = await gravar(async () => {
      // An edit sends the values from when the form was opened and then the checked ones. A new
      // tag sends just the checked name and colour.
      if (editada) await gravarEdicao(COLECAO, editada.id, { nome: editada.nome, cor: editada.cor }, conferida)
      else await addItem(COLECAO, conferida)
      return ''
    }, 'gravar a etiqueta')
    // After a failure the form keeps what was typed, and the user can try again without retyping.
    if (salvou) preencher(EM_BRANCO)
  }

  async function apagar(id: string) {
    const apagou = await gravar(async () => {
      await deleteItem(COLECAO, id)
      return ''
    }, 'apagar a etiqueta')
    // A failed deletion leaves the question open on that row, ready for another click.
    if (!apagou) return
    setAApagar('')
    // If the deleted tag was also open in the form, the form goes back to blank; otherwise
    // "Salvar" would try to edit a record that has just been removed.
    if (editada?.id === id) preencher(EM_BRANCO)
  }

  // The form also appears while editada is set, so somebody without the inserir permission can
  // still edit through the pencil; once the edit is saved or cancelled, the form disappears for
  // them. The counter shows the raw length typed, spaces included, while the preview shows the
  // trimmed name. The list is sorted with toSorted, which copies, because the prop is read-only.
  return (
    <div className="flex flex-col gap-4">
      {(podeCriar || editada) && (
        <div className="flex flex-col gap-3 rounded-lg border border-slate-200 p-3">
          <CampoForm
            label={
              <>
                {editada ? 'Editar etiqueta' : 'Nova etiqueta'}{' '}
                <span className="font-normal text-slate-600">
                  ({nome.length}/{NOME_DA_ETIQUETA.maximo})
                </span>
              </>
            }
          >
            <CampoTexto
              maxLength={NOME_DA_ETIQUETA.maximo}
              value={nome}
              aoMudar={novo => setForm({ ...form, nome: novo })}
              onKeyDown={({ key }) => key === 'Enter' && void salvar()}
            />
          </CampoForm>
          <GrupoForm label="Cor">
            <EscolhaDaCor valor={cor} aoEscolher={nova => setForm({ ...form, cor: nova })} />
          </GrupoForm>
          <div className="flex flex-wrap items-center gap-2">
            <Botao
              variante="secundario"
              icone={!editada && <Plus aria-hidden size={16} />}
              disabled={gravando || !nome.trim()}
              onClick={() => void salvar()}
            >
              {editada ? 'Salvar' : 'Criar etiqueta'}
            </Botao>
            {editada && (
              <Botao variante="fantasma" onClick={() => preencher(EM_BRANCO)}>
                Cancelar
              </Botao>
            )}
            {nome.trim() && (
              <span className="flex min-w-0 items-center gap-1.5 text-sm text-slate-600">
                Prévia: <SeloDaEtiqueta etiqueta={{ nome: nome.trim(), cor }} />
              </span>
            )}
          </div>
        </div>
      )}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {etiquetas.length ? (
        <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200 text-sm">
          {etiquetas
            .toSorted((a, b) => compararTexto(a.nome, b.nome))
            .map(etiqueta =>
              aApagar === etiqueta.id ? (
                <li key={etiqueta.id} className="flex flex-wrap items-center gap-2 px-3 py-1.5">
                  <span className="min-w-0 flex-1 basis-48">Apagar? Os documentos continuam; só a etiqueta some.</span>
                  <Botao variante="perigo" disabled={gravando} onClick={() => void apagar(etiqueta.id)}>
                    Apagar
                  </Botao>
                  <Botao variante="secundario" onClick={() => setAApagar('')}>
                    Voltar
                  </Botao>
                </li>
              ) : (
                <li key={etiqueta.id} className="flex items-center gap-1 py-1 pr-1 pl-3">
                  <span className="min-w-0 flex-1">
                    <SeloDaEtiqueta etiqueta={etiqueta} />
                  </span>
                  <BotaoIcone
                    title={`Editar ${etiqueta.nome}`}
                    onClick={() => preencher({ editada: etiqueta, nome: etiqueta.nome, cor: etiqueta.cor })}
                  >
                    <Pencil aria-hidden size={16} />
                  </BotaoIcone>
                  <BotaoIcone title={`Apagar ${etiqueta.nome}`} onClick={() => setAApagar(etiqueta.id)}>
                    <Trash2 aria-hidden size={16} />
                  </BotaoIcone>
                </li>
              ),
            )}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">
          Nenhuma etiqueta ainda. Elas ajudam a achar documentos: "Urgente", "Cliente X", "Admissão".
        </p>
      )}
    </div>
  )
}
