/*
 * Renders the form for one space of a slide's layout and hands each edit to aoMudar, keeping no
 * state of its own. An image space goes straight to its editor; a value that points to a known
 * company block is shown as a preview with a button that turns it into the slide's own content;
 * what remains goes to the text or list editor. Values are told apart by their tag t, and an
 * editor that receives a tag it does not handle shows itself as empty. Edits travel as a finished
 * value, or as a function of the current value when a list item changes.
 */
import type { SyntheticEvent } from 'react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Deslizante, Escolha } from '@/documentos/editor/controles'
import { MAX_ITENS_DA_LISTA } from '../../apresentacao/normalizarEspaco'
import type { DadosDaProposta, EspacoDoLayout, ItemDaLista, ValorDoEspaco } from '../../apresentacao/tipos'
import { BotoesDoItem, PreviaDoBloco } from '../../modelos/textos/editores'
import { moverItem } from '../../modelos/textos/moverItem'
import { BLOCOS_DE_TEXTO, blocoDoTexto } from '../../propostas/blocos'
import type { BlocoDeTexto, ValorDoBloco } from '../../propostas/tipos'
import { BotaoDeImagem } from '../escolhas/BotaoDeImagem'
import { EscolhaDeIcone } from '../escolhas/EscolhaDeIcone'
import { ImagensProntas } from '../escolhas/ImagensProntas'

/**
 * One handler serves both onFocus and onSelect, so the event type is the common SyntheticEvent and
 * not a focus event.
 */
type AoEscreverEm = (evento: SyntheticEvent<HTMLInputElement | HTMLTextAreaElement>) => void

/** O valor novo, ou como ele sai do que houver na hora: uma foto demora a subir, e enquanto isso se escreve. */
export type MudancaDoEspaco = ValorDoEspaco | ((atual: ValorDoEspaco | undefined) => ValorDoEspaco | undefined)

interface Props {
  espaco: EspacoDoLayout
  valor: ValorDoEspaco | undefined
  dados: DadosDaProposta
  /**
   * The receiver must run a function against the value it holds at that moment, not against the
   * one last rendered. A React state setter already honours this contract, which is why the test
   * can pass setValor directly.
   */
  aoMudar: (mudanca: MudancaDoEspaco) => void
  foco: AoEscreverEm
}

/**
 * Clearing an image sends this explicit value because the panel's guardar ignores undefined, so
 * sending nothing would leave the old image in place.
 */
const VAZIO: ValorDoEspaco = { t: 'vazio' }

/** O que está escrito num bloco, com os campos ainda por preencher. */
const textoDoBloco = (id: string, { d }: DadosDaProposta): ValorDoBloco =>
  d.textos?.[id] ?? blocoDoTexto(id)?.padrao ?? ''

/** Um espaço do layout: o que ele mostra, e de onde vem. */
export function ConteudoDoEspaco(props: Props) {
  const { espaco, valor, dados, aoMudar } = props
  // Decided before the block lookup, so an image space never reaches the company text preview.
  if (espaco.tipo === 'imagem') return <EspacoDeImagem {...props} />
  // An id that blocoDoTexto does not know leaves this undefined. The space then falls through to
  // its ordinary editor, which finds no text or list in the value, shows empty fields and offers
  // the company texts again.
  const bloco = valor?.t === 'bloco' || valor?.t === 'blocoLista' ? blocoDoTexto(valor.id) : undefined
  // The slide holds just the block's id while this branch shows, so the preview follows
  // dados.textos, or the block's padrao when nothing is written there. The button ends that link
  // by copying the current content into the slide's value.
  if (bloco)
    return (
      <GrupoForm label={espaco.rotulo}>
        <div className="rounded-md border border-slate-200 bg-slate-50 p-2.5 text-sm text-slate-700">
          <p className="mb-1 text-xs font-medium text-slate-600">{`Texto da empresa: ${bloco.nome}`}</p>
          <PreviaDoBloco valor={textoDoBloco(bloco.id, dados)} valores={dados.valores} />
          <Botao
            variante="escritorio"
            className="mt-2"
            onClick={() => aoMudar(proprioDoSlide(espaco, textoDoBloco(bloco.id, dados)))}
          >
            Escrever outro só neste slide
          </Botao>
        </div>
      </GrupoForm>
    )
  // Every tipo other than 'imagem' and 'texto' gets the list editor.
  return espaco.tipo === 'texto' ? <EspacoDeTexto {...props} /> : <EspacoDeLista {...props} />
}

/**
 * Turns a block's content into a value the slide owns, shaped by the space's tipo and not by the
 * block's form. For a list space, ['Portaria', { titulo: 'Ronda', texto: 'Noturna' }] becomes two
 * items, the first with titulo 'Portaria' and texto ''.
 */
function proprioDoSlide({ tipo }: EspacoDoLayout, valor: ValorDoBloco): ValorDoEspaco {
  // A text space has no way to hold a list, so list content turns into an empty text.
  if (tipo === 'texto') return { t: 'texto', v: typeof valor === 'string' ? valor : '' }
  // A single string becomes a list of one. An empty string therefore still yields one blank item,
  // not an empty list.
  const itens = typeof valor === 'string' ? [valor] : valor
  // Object items are copied so the slide does not share them with the company's text.
  return {
    t: 'lista',
    itens: itens.map(item => (typeof item === 'string' ? { titulo: item, texto: '' } : { ...item })),
  }
}

/**
 * Keeps the blocks whose form is among those asked for, leaving out the ones marked for the
 * document alone.
 */
const daApresentacao = (forma: BlocoDeTexto['forma'][]) =>
  BLOCOS_DE_TEXTO.filter(bloco => bloco.onde !== 'documento' && forma.includes(bloco.forma))

/**
 * Worked out once when the module loads, so every text space offers the same array.
 */
const TEXTOS_DA_EMPRESA = daApresentacao(['texto'])
/**
 * Both forms fit a list space: proprioDoSlide accepts plain strings and title-and-text objects
 * alike.
 */
const LISTAS_DA_EMPRESA = daApresentacao(['lista', 'pares'])

interface PropsDoTexto {
  rotulo: string
  blocos: readonly BlocoDeTexto[]
  aoEscolher: (id: string) => void
}

/**
 * The value stays "" so the select acts as a menu: a choice shows up through the space's new
 * value, not in the select itself. The empty option is filtered out, so aoEscolher receives a real
 * id.
 */
const EscolhaDoBloco = ({ rotulo, blocos, aoEscolher }: PropsDoTexto) => (
  <Selecao
    aria-label={`Usar um texto da empresa em ${rotulo}`}
    className="mt-1 text-xs"
    value=""
    vazio="Usar um texto da empresa…"
    opcoes={blocos}
    aoEscolher={id => id && aoEscolher(id)}
  />
)

function EspacoDeTexto({ espaco, valor, aoMudar, foco }: Props) {
  // Shared by the one-line and the multi-line field, so the limit and the handlers cannot drift
  // apart between them. A value with another tag appears as ''.
  const escrito = {
    value: valor?.t === 'texto' ? valor.v : '',
    maxLength: 3000,
    onFocus: foco,
    onSelect: foco,
    // The field carries the whole value of the space, so a finished value is enough and nothing
    // has to be merged.
    aoMudar: (v: string) => aoMudar({ t: 'texto', v }),
  }
  // The company text menu appears only while the field is empty, because choosing a block replaces
  // the entire value and would discard what was written.
  return (
    <div>
      <CampoForm label={espaco.rotulo} hint={espaco.dica}>
        {espaco.curto ? <CampoTexto {...escrito} /> : <CaixaDeTexto rows={3} {...escrito} />}
      </CampoForm>
      {!escrito.value && (
        <EscolhaDoBloco
          rotulo={espaco.rotulo}
          blocos={TEXTOS_DA_EMPRESA}
          aoEscolher={id => aoMudar({ t: 'bloco', id })}
        />
      )}
    </div>
  )
}

function EspacoDeLista({ espaco, valor, aoMudar, foco }: Props) {
  // A missing value or one with another tag counts as no items. That brings up the company list
  // menu, and the first item added then creates a real list.
  const itens = valor?.t === 'lista' ? valor.itens : []
  // Replaces the whole list, starting from the items of this render. Moving, removing and adding
  // go through here, all of them immediate clicks; changes to an item's fields go through
  // mudarItem.
  const guardar = (novos: readonly ItemDaLista[]) => aoMudar({ t: 'lista', itens: [...novos] })
  // Merges some fields into item i of the list as it stands when the change is applied, which
  // keeps text typed during an upload. With { titulo: 'Portaria', texto: '' } at index 0, { img:
  // 'foto-1' } gives { titulo: 'Portaria', texto: '', img: 'foto-1' }. A field passed as undefined
  // overwrites the old one, which is how the mark, the icon and the photo are removed.
  const mudarItem = (i: number, mudanca: Partial<ItemDaLista>) =>
    aoMudar(atual => {
      // The value may have changed kind or lost items since the callback was created, so both are
      // checked again here.
      const item = atual?.t === 'lista' ? atual.itens[i] : undefined
      // Array.prototype.with throws on an index outside the array, so a vanished item has to
      // return the current value untouched. An undefined value also passes through as undefined.
      return atual?.t === 'lista' && item ? { ...atual, itens: atual.itens.with(i, { ...item, ...mudanca }) } : atual
    })
  // The layout's limit affects just the hint, while adding stops at MAX_ITENS_DA_LISTA. With max 3
  // and 5 items, all 5 stay editable and the hint says the layout shows up to 3.
  const { max = MAX_ITENS_DA_LISTA } = espaco
  return (
    <GrupoForm
      label={espaco.rotulo}
      hint={itens.length > max ? `O layout mostra até ${max}; os outros ficam guardados.` : espaco.dica}
    >
      <div className="flex flex-col gap-2">
        {itens.map((item, i) => (
          <div key={i} className="flex flex-col gap-1.5 rounded-md border border-slate-200 p-2">
            <div className="flex items-center gap-1">
              <EscolhaDeIcone valor={item.icone} aoMudar={icone => mudarItem(i, { icone: icone || undefined })} />
              <CampoTexto
                aria-label={`Marca do item ${i + 1}`}
                placeholder="Marca"
                className="w-20"
                maxLength={24}
                value={item.marca ?? ''}
                aoMudar={marca => mudarItem(i, { marca: marca || undefined })}
                onFocus={foco}
                onSelect={foco}
              />
              <span className="flex-1" />
              <BotoesDoItem
                i={i}
                total={itens.length}
                mover={(de, para) => guardar(moverItem(itens, de, para))}
                tirar={qual => guardar(itens.toSpliced(qual, 1))}
              />
            </div>
            <CampoTexto
              aria-label={`Título do item ${i + 1}`}
              placeholder="Título"
              maxLength={300}
              value={item.titulo}
              aoMudar={titulo => mudarItem(i, { titulo })}
              onFocus={foco}
              onSelect={foco}
            />
            <CaixaDeTexto
              aria-label={`Texto do item ${i + 1}`}
              placeholder="Texto"
              rows={2}
              maxLength={1200}
              value={item.texto}
              aoMudar={texto => mudarItem(i, { texto })}
              onFocus={foco}
              onSelect={foco}
            />
            <div className="flex flex-wrap gap-1.5">
              <BotaoDeImagem
                variante="escritorio"
                rotulo={item.img ? 'Trocar a foto' : 'Pôr uma foto'}
                aoEnviar={img => mudarItem(i, { img })}
              />
              {item.img && (
                <Botao variante="escritorio" onClick={() => mudarItem(i, { img: undefined })}>
                  Tirar a foto
                </Botao>
              )}
            </div>
          </div>
        ))}
        {itens.length < MAX_ITENS_DA_LISTA && (
          <Botao
            variante="escritorio"
            className="self-start"
            onClick={() => guardar([...itens, { titulo: '', texto: '' }])}
          >
            Acrescentar um item
          </Botao>
        )}
        {!itens.length && (
          <EscolhaDoBloco
            rotulo={espaco.rotulo}
            blocos={LISTAS_DA_EMPRESA}
            aoEscolher={id => aoMudar({ t: 'blocoLista', id })}
          />
        )}
      </div>
    </GrupoForm>
  )
}

/**
 * The keys are what gets stored in ajuste. The focus sliders appear only with 'cobrir'.
 */
const AJUSTES = { cobrir: 'Preencher', conter: 'Caber inteira' }

function EspacoDeImagem({ espaco, valor, aoMudar }: Props) {
  // Null for the logo, for an emptied space and for one never filled, so the fit and focus
  // controls stay hidden in those cases.
  const foto = valor?.t === 'imagem' ? valor : null
  // Horizontal and vertical focus in percent, with the middle as the default. Each slider sends
  // both axes: moving the first to 30 with no focus stored writes [30, 50].
  const [x, y] = foto?.foco ?? [50, 50]
  // Changing the picture keeps the fit and focus already chosen and swaps just the id. Coming from
  // the logo or from nothing, it starts as 'cobrir' with no stored focus.
  const escolher = (id: string) => aoMudar(foto ? { ...foto, id } : { t: 'imagem', id, ajuste: 'cobrir' })
  return (
    <GrupoForm label={espaco.rotulo} hint={valor?.t === 'logo' ? 'O logo da empresa.' : espaco.dica}>
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap gap-1.5">
          <BotaoDeImagem variante="escritorio" rotulo={foto ? 'Trocar a imagem' : undefined} aoEnviar={escolher} />
          <ImagensProntas aoEscolher={escolher} />
          {valor?.t !== 'logo' && (
            <Botao variante="escritorio" onClick={() => aoMudar({ t: 'logo' })}>
              Usar o logo
            </Botao>
          )}
          {valor && valor.t !== 'vazio' && (
            <Botao variante="escritorio" onClick={() => aoMudar(VAZIO)}>
              Tirar
            </Botao>
          )}
        </div>
        {foto && (
          <>
            <Escolha
              rotulo="Como a imagem ocupa o lugar"
              valor={foto.ajuste}
              opcoes={AJUSTES}
              aoMudar={ajuste => aoMudar({ ...foto, ajuste })}
            />
            {foto.ajuste === 'cobrir' && (
              <>
                <Deslizante
                  rotulo="Mostrar mais da esquerda ou da direita"
                  sufixo="%"
                  minimo={0}
                  maximo={100}
                  valor={x}
                  aoMudar={novo => aoMudar({ ...foto, foco: [novo, y] })}
                />
                <Deslizante
                  rotulo="Mostrar mais do alto ou do pé"
                  sufixo="%"
                  minimo={0}
                  maximo={100}
                  valor={y}
                  aoMudar={novo => aoMudar({ ...foto, foco: [x, novo] })}
                />
              </>
            )}
          </>
        )}
      </div>
    </GrupoForm>
  )
}
