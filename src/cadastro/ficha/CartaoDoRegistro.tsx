/*
 * Renders one entry of a record's change history as a card: who did it, a summary, the time and
 * the fields that changed. `autorDoRegistro` and `lerRegistroDaFicha` turn the raw entry into
 * display data, and the components here only choose how to show it. Items are cut to the first
 * few, grouped by section, and drawn by `ValorDoItem` according to format and action. The only
 * state is local: whether the list is expanded and whether a photo failed to load.
 */
import { ArrowRight, Bot, CircleQuestionMark } from 'lucide-react'
import { useState } from 'react'
import { enderecoSeguro } from '@/data/arquivos/VisualizadorDeAnexo'
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Avatar } from '@/data/ui/pagina/Avatar'
import {
  type AutorDoRegistro,
  autorDoRegistro,
  type ContextoDoHistorico,
  type ItemDoHistorico,
  lerRegistroDaFicha,
} from './historico'
import type { RegistroDaFicha } from './registroDoHistorico'

/**
 * How many items show before the button is pressed: with 8, the card lists 6 and offers the other
 * 2.
 */
const A_VISTA = 6
/**
 * In pixels, matching the `size-7` class of the icon circle (1.75rem), so names line up whichever
 * mark is drawn.
 */
const MARCA = 28

function MarcaDoAutor({ autor: { nome, tipo } }: { autor: AutorDoRegistro }) {
  if (tipo === 'pessoa') return <Avatar nome={nome} tamanho={MARCA} />
  // Any type other than "pessoa" or "sistema" gets the question mark, so an unidentified author is
  // not shown as a person or as the system.
  const Icone = tipo === 'sistema' ? Bot : CircleQuestionMark
  return (
    <span className="flex size-7 shrink-0 items-center justify-center rounded-full bg-slate-100 text-slate-500">
      <Icone aria-hidden size={16} />
    </span>
  )
}

function FotoNova({ endereco, texto }: { endereco: string; texto: string }) {
  // Set when the browser cannot load the image, and kept until the component is mounted afresh, so
  // a broken picture is not retried on each render.
  const [perdida, setPerdida] = useState(false)
  const seguro = enderecoSeguro(endereco)
  // Replaces the link as well as the picture, whether `enderecoSeguro` returned nothing or the
  // image failed to load.
  if (perdida || !seguro) return <>foto trocada depois (a de então não está mais guardada)</>
  return (
    <span className="inline-flex items-center gap-2">
      <a href={seguro} target="_blank" rel="noreferrer" title="Abrir em tamanho real">
        <img
          src={seguro}
          alt={texto}
          loading="lazy"
          className="size-12 rounded-md object-cover"
          onError={() => setPerdida(true)}
        />
      </a>
      {texto}
    </span>
  )
}

/**
 * Typed over every action, so a new value in `acao` will not compile until it has a verb here.
 */
const VERBO_DO_ARQUIVO: Record<ItemDoHistorico['acao'], string> = {
  incluiu: 'Anexou',
  tirou: 'Tirou',
  trocou: 'Trocou',
}

/**
 * Uses `del`, so the markup itself, and not just the strikethrough, says that the value was
 * replaced.
 */
const Antes = ({ children }: { children: string }) => (
  <del className="text-slate-500 decoration-slate-400">{children}</del>
)

/**
 * Photos and files are settled first because they show a picture or a link in place of before and
 * after text. What remains is plain text, told apart by action.
 */
function ValorDoItem({ item }: { item: ItemDoHistorico }) {
  const { formato, acao, de, para, imagemPara } = item
  if (formato === 'foto') {
    if (acao === 'tirou') return <>Foto retirada</>
    return <FotoNova endereco={imagemPara ?? ''} texto={acao === 'incluiu' ? 'Foto colocada' : 'Foto nova'} />
  }
  if (formato === 'arquivo') {
    // Without a usable address the verb still appears and only the "abrir" link is dropped.
    const endereco = imagemPara && enderecoSeguro(imagemPara)
    return (
      <>
        {VERBO_DO_ARQUIVO[acao]} o arquivo
        {endereco && (
          <>
            {' · '}
            <a href={endereco} target="_blank" rel="noreferrer" className="font-medium text-marca-700 underline">
              abrir
            </a>
          </>
        )}
      </>
    )
  }
  // An inclusion has no earlier value to strike out, and a removal has no new one, so it shows the
  // old value with an "apagado" tag. Only an exchange reaches the arrow at the end.
  if (acao === 'incluiu') return <>{para}</>
  if (acao === 'tirou')
    return (
      <>
        <Antes>{de}</Antes>{' '}
        <Selo semPonto tom="neutro">
          apagado
        </Selo>
      </>
    )
  return (
    <>
      <Antes>{de}</Antes>
      <ArrowRight role="img" aria-label="passou a ser" size={13} className="mx-1.5 inline text-slate-400" />
      {para}
    </>
  )
}

/**
 * Bank data gets a tinted row; the negative margin cancels the padding, so its text stays aligned
 * with the other rows.
 */
const LinhaDoItem = ({ item }: { item: ItemDoHistorico }) => (
  <div
    className={juntarClasses(
      'grid gap-x-4 py-1 sm:grid-cols-[13rem_minmax(0,1fr)]',
      item.bancario && '-mx-2 rounded bg-amber-50 px-2',
    )}
  >
    <dt className="text-slate-600">{item.rotulo}</dt>
    <dd className="min-w-0 break-words text-slate-900">
      <ValorDoItem item={item} />
    </dd>
  </div>
)

function porSecao(itens: readonly ItemDoHistorico[]): [secao: string, itens: ItemDoHistorico[]][] {
  const secoes = new Map<string, ItemDoHistorico[]>()
  // A `Map` keeps insertion order, so sections come out in order of first appearance and their
  // items keep their relative order. Items from sections A, B, A become A with two items, then B
  // with one.
  for (const item of itens) secoes.set(item.secao, [...(secoes.get(item.secao) ?? []), item])
  return [...secoes]
}

function ItensDoRegistro({ itens }: { itens: readonly ItemDoHistorico[] }) {
  const [todos, setTodos] = useState(false)
  // Negative for short lists (4 items give -2), hence the `> 0` test on the button. The cut
  // happens before grouping, so expanding can add rows to a section already on screen as well as
  // new sections.
  const outros = itens.length - A_VISTA
  return (
    <>
      {porSecao(todos ? itens : itens.slice(0, A_VISTA)).map(([secao, daSecao]) => (
        <div key={secao}>
          <h4 className="text-xs font-medium text-slate-500">{secao}</h4>
          <dl>
            {daSecao.map(item => (
              <LinhaDoItem key={item.campo} item={item} />
            ))}
          </dl>
        </div>
      ))}
      {!todos && outros > 0 && (
        <button
          type="button"
          onClick={() => setTodos(true)}
          className="alvo self-start text-sm font-medium text-marca-700 hover:underline"
        >
          Ver as outras {outros} {outros === 1 ? 'informação' : 'informações'}
        </button>
      )}
    </>
  )
}

interface Props {
  registro: RegistroDaFicha
  /** Aconteceu em outra ficha da mesma pessoa, que depois foi juntada a esta. */
  daJuntada: boolean
  contexto: ContextoDoHistorico
  /**
   * Shows the collapsed list of internal adjustments, and only if the entry has some.
   */
  comInternos: boolean
}

export function CartaoDoRegistro({ registro, daJuntada, contexto, comInternos }: Props) {
  // `cortadas` counts fields that are not in the entry, so it is reported apart from the items
  // hidden behind the button. `mexeuNoBanco` marks the whole card, which keeps the bank change
  // visible even when its row is past the cut.
  const { tipo, mexeuNoBanco, cortadas, quando } = registro
  const autor = autorDoRegistro(registro)
  // Splits the entry's changes into those for every reader and the internal ones. A deletion shows
  // a fixed sentence and leaves `itens` unused.
  const { itens, internos, resumo } = lerRegistroDaFicha(registro, contexto)
  return (
    <article className={juntarClasses('cartao flex gap-3 p-3 text-sm', mexeuNoBanco && 'border-amber-400')}>
      <MarcaDoAutor autor={autor} />
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div className="flex flex-wrap items-baseline gap-x-2 gap-y-1">
          <p className="min-w-0 flex-1 basis-56 break-words">
            <span className={autor.tipo === 'pessoa' ? 'font-semibold text-slate-900' : 'text-slate-500'}>
              {autor.nome}
            </span>
            {autor.pistaDoLog && (
              <span
                className="text-slate-500"
                title="Este registro é de antes de o sistema gravar o autor; o nome veio do registro de atividades do mesmo minuto."
              >
                {' '}
                (pelo registro de atividades)
              </span>
            )}
            <span className="text-slate-700"> · {resumo}</span>
          </p>
          {tipo === 'cadastrou' && <Selo tom="ok">Cadastro</Selo>}
          {tipo === 'apagou' && <Selo tom="grave">Exclusão</Selo>}
          {daJuntada && (
            <Selo tom="neutro" title="Aconteceu na outra ficha desta pessoa, antes de as duas serem juntadas">
              Na ficha juntada
            </Selo>
          )}
          {mexeuNoBanco && <Selo tom="atencao">Dados bancários</Selo>}
          <time dateTime={quando} className="text-xs text-slate-600 tabular-nums">
            {horaDoInstante(quando)}
          </time>
        </div>
        {tipo === 'apagou' ? <p>A ficha foi apagada do sistema.</p> : <ItensDoRegistro itens={itens} />}
        {cortadas > 0 && (
          <p className="text-slate-600">E mais {cortadas} campo(s) — cada registro guarda até 80 por alteração.</p>
        )}
        {comInternos && internos.length > 0 && (
          <details>
            <summary className="cursor-pointer text-slate-600">Ajustes internos do sistema ({internos.length})</summary>
            <ul className="mt-1 text-xs break-words text-slate-600">
              {internos.map(({ campo, rotulo, de, para }) => (
                <li key={campo}>
                  {rotulo}: {de} → {para}
                </li>
              ))}
            </ul>
          </details>
        )}
      </div>
    </article>
  )
}
