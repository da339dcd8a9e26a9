/*
 * Shows the document folders as a tree with counts, lets the user pick one and, with permission,
 * create another. The selection lives in the parent: rows report a path through `aoEscolher`, and
 * the new `atual` comes back down to highlight the row and open the branches above it. Which other
 * branches are open, and whether the creation form is showing, is state kept here. A folder that
 * has just been created is selected at once through the same callback.
 */
import { ChevronRight, Folder, FolderOpen, Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { addItem } from '@/data/gravacao/itens'
import { juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { caminhosDaArvore, conferirNovaPasta, type NoDaArvoreDePastas, pastaDentroDe, SEM_PASTA } from './pastas'

interface Props {
  arvore: readonly NoDaArvoreDePastas[]
  /** Vazia, todas; `SEM_PASTA`, os documentos sem nenhuma. */
  atual: string
  /**
   * Receives the full path of a folder, an empty string for all documents, or `SEM_PASTA`.
   */
  aoEscolher: (pasta: string) => void
  total: number
  /**
   * At zero the "Sem pasta" row is not shown.
   */
  semPasta: number
}

interface PropsDaLinha {
  nome: string
  quantos: number
  escolhida: boolean
  aoEscolher: () => void
  icone?: ReactNode
}

/**
 * One selectable row, shared by the tree and the two fixed entries. Long names are cut to the
 * available width, so `title` carries the full text. `aria-current` becomes undefined when the row
 * is not chosen, which leaves the attribute out instead of writing "false".
 */
const LinhaDaPasta = ({ nome, quantos, escolhida, aoEscolher, icone }: PropsDaLinha) => (
  <button
    type="button"
    aria-current={escolhida || undefined}
    title={nome}
    onClick={aoEscolher}
    className={juntarClasses(
      'alvo-baixo flex min-w-0 flex-1 items-center gap-2 rounded-md px-2 text-left text-sm',
      escolhida ? 'bg-marca-50 font-medium text-marca-800' : 'text-slate-700 hover:bg-slate-100',
    )}
  >
    {icone}
    <span className="min-w-0 flex-1 truncate">{nome}</span>
    <span className="shrink-0 text-xs text-slate-600 tabular-nums">{quantos.toLocaleString('pt-BR')}</span>
  </button>
)

interface PropsDoRamo extends Pick<Props, 'atual' | 'aoEscolher'> {
  nos: readonly NoDaArvoreDePastas[]
  nivel?: number
}

/**
 * Draws one level and calls itself for the children of an open folder, 12 pixels further in per
 * level: level 2 starts at 24. Closing a folder unmounts its children, so branches opened by hand
 * further down are forgotten, while those leading to the selection open again by themselves.
 */
function Ramo({ nos, nivel = 0, atual, aoEscolher }: PropsDoRamo) {
  // Holds paths opened by hand at this level. Updates build a new Set, because React would not see
  // a change made inside the same one.
  const [abertas, setAbertas] = useState<ReadonlySet<string>>(new Set())
  return (
    <ul className="flex flex-col">
      {nos.map(({ nome, caminho, total, filhos }) => {
        const escolhida = caminho === atual
        // A escolhida e as que levam a ela ficam abertas, por mais que se feche.
        const aberta = abertas.has(caminho) || pastaDentroDe(atual, caminho)
        // The open icon marks the chosen folder, not an expanded one; expansion is shown by the
        // arrow.
        const Icone = escolhida ? FolderOpen : Folder
        return (
          <li key={caminho}>
            <div className="flex items-center" style={{ paddingLeft: nivel * 12 }}>
              {filhos.length > 0 ? (
                <button
                  type="button"
                  aria-label={aberta ? 'Fechar a pasta' : 'Abrir a pasta'}
                  aria-expanded={aberta}
                  onClick={() =>
                    setAbertas(
                      new Set(aberta ? [...abertas].filter(outra => outra !== caminho) : [...abertas, caminho]),
                    )
                  }
                  className="alvo-baixo flex w-6 shrink-0 items-center justify-center rounded text-slate-500 hover:text-slate-900"
                >
                  <ChevronRight
                    aria-hidden
                    size={14}
                    className={juntarClasses('transition-transform', aberta && 'rotate-90')}
                  />
                </button>
              ) : (
                <span className="w-6 shrink-0" />
              )}
              <LinhaDaPasta
                nome={nome}
                quantos={total}
                escolhida={escolhida}
                aoEscolher={() => aoEscolher(caminho)}
                icone={<Icone aria-hidden size={15} className="shrink-0 text-slate-500" />}
              />
            </div>
            {aberta && filhos.length > 0 && (
              <Ramo nos={filhos} nivel={nivel + 1} atual={atual} aoEscolher={aoEscolher} />
            )}
          </li>
        )
      })}
    </ul>
  )
}

interface PropsDaNova extends Pick<Props, 'arvore' | 'atual' | 'aoEscolher'> {
  aoFechar: () => void
}

/**
 * Form for a new folder, created inside the selected one unless the user types a path. It closes
 * only after a successful write or on cancel, so a refused name or a failed write leaves the text
 * there to correct.
 */
function NovaPasta({ arvore, atual, aoEscolher, aoFechar }: PropsDaNova) {
  const [texto, setTexto] = useState('')
  const [erro, setErro] = useState('')
  // A failed write puts its sentence in `erro`, the same place as a refused name, so both appear
  // under the field.
  const { gravar, gravando } = useGravacao({
    mostrarErro: setErro,
    frase: falha => `Não consegui criar a pasta: ${mensagemDeErro(falha, 'criar a pasta')}`,
  })
  // "Sem pasta" is a filter, not a folder that can hold others, so creating from there starts at
  // the root.
  const dentroDe = atual === SEM_PASTA ? '' : atual

  async function criar() {
    // Enter calls this function directly, without passing through the disabled button, so blank
    // text has to be stopped here too.
    if (!texto.trim()) return
    // With "RH" selected, typing "2024" asks for "RH/2024", but "Termos/2024" contains a slash and
    // is taken from the root. The existing paths go along so the name can be checked against them.
    const pedida = conferirNovaPasta(
      dentroDe && !texto.includes('/') ? `${dentroDe}/${texto}` : texto,
      caminhosDaArvore(arvore),
    )
    if (pedida.erro !== undefined) return setErro(pedida.erro)
    // From here on the path returned by the check is used, not the typed text, so the folder
    // stored and the folder selected are the same.
    const { caminho } = pedida
    const criou = await gravar(async () => {
      await addItem('assinaturas_pastas', { caminho })
      return ''
    })
    // Stopping here on failure keeps the form open with its message and avoids selecting a folder
    // that was not created.
    if (!criou) return
    aoFechar()
    aoEscolher(caminho)
  }

  return (
    <div className="flex flex-col gap-1.5 rounded-md bg-slate-50 p-2">
      <CampoTexto
        autoFocus
        aria-label="Nome da pasta nova"
        placeholder={dentroDe ? `Dentro de "${dentroDe}"` : 'Nome (use / para subpasta)'}
        value={texto}
        aoMudar={setTexto}
        onKeyDown={({ key }) => {
          // The promise is discarded on purpose: the key handler has nothing to wait for, and
          // write errors are shown through `useGravacao`.
          if (key === 'Enter') void criar()
          if (key === 'Escape') aoFechar()
        }}
      />
      {erro && (
        <p role="alert" className="text-xs text-red-700">
          {erro}
        </p>
      )}
      <div className="flex gap-1.5">
        <Botao variante="escritorio" disabled={gravando || !texto.trim()} onClick={() => void criar()}>
          Criar
        </Botao>
        <Botao variante="escritorio" onClick={aoFechar}>
          Cancelar
        </Botao>
      </div>
    </div>
  )
}

/** As pastas dos documentos, ao lado da lista. */
export function ArvoreDePastas({ arvore, atual, aoEscolher, total, semPasta }: Props) {
  const { ator } = useAuth()
  // Hiding the form unmounts it, so a later opening starts with empty text and no error.
  const [criando, setCriando] = useState(false)
  return (
    <nav aria-label="Pastas" data-sem-aviso className="flex flex-col gap-1">
      <div className="flex items-center justify-between gap-2">
        <h3 className="px-2 text-xs font-semibold text-slate-600">Pastas</h3>
        {ator && atorPode(ator, 'inserir') && (
          <Botao
            variante="escritorio"
            icone={<Plus aria-hidden size={14} />}
            aria-expanded={criando}
            onClick={() => setCriando(!criando)}
          >
            Nova
          </Botao>
        )}
      </div>
      {criando && (
        <NovaPasta arvore={arvore} atual={atual} aoEscolher={aoEscolher} aoFechar={() => setCriando(false)} />
      )}
      <LinhaDaPasta nome="Todos" quantos={total} escolhida={!atual} aoEscolher={() => aoEscolher('')} />
      {semPasta > 0 && (
        <LinhaDaPasta
          nome="Sem pasta"
          quantos={semPasta}
          escolhida={atual === SEM_PASTA}
          aoEscolher={() => aoEscolher(SEM_PASTA)}
        />
      )}
      <Ramo nos={arvore} atual={atual} aoEscolher={aoEscolher} />
    </nav>
  )
}
