/*
 * Renders the content of one block as editable text laid out roughly as it will print, with a
 * branch for each block type. It keeps no copy of the content: each edit builds a new block and
 * sends it up through trocar, and the new value comes back as a prop. Text goes through one shared
 * helper, and lists, tables and signatures share a generic row component that adds, replaces and
 * removes items. Along with an edit travels the name of the text being typed, which the undo
 * grouping depends on, so two separate texts in a block need different names.
 */
import { type ReactNode, useState } from 'react'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { type BlocoDoModelo, limitesDoModelo as L, type ModeloDeDocumento } from '../modelo'
import { type CampoComCursor, EditorDeTextoComCampos, type PropsDoEditorDeTexto } from './EditorDeTextoComCampos'
import { IMAGENS_ACEITAS, lerImagemDoBloco } from './lerImagemDoBloco'

interface Props {
  bloco: BlocoDoModelo
  /** O da cláusula, contadas todas desde o alto. */
  numero: number
  modelo: ModeloDeDocumento
  /** O nome do texto em que se escreve: as letras seguidas de um mesmo texto se desfazem juntas. */
  trocar: (bloco: BlocoDoModelo, texto?: string) => void
  registrarFoco: (campo: CampoComCursor) => void
  avisar: (frase: string) => void
}

/**
 * Justification applies only from the sm breakpoint up; narrower screens keep the inherited
 * alignment. The fallbacks used below, left for titles and images and justified for text, match
 * those shown in BarraDoBloco and must change together with them.
 */
const ALINHAR = {
  esquerda: 'text-left',
  centro: 'text-center',
  direita: 'text-right',
  justificado: 'sm:text-justify',
} as const

interface PropsDosItens<T> {
  itens: readonly T[]
  maximo: number
  /**
   * The same value is inserted for each new row, so rows must be replaced by copies and never
   * changed in place.
   */
  novo: T
  nomeDoNovo: string
  /**
   * The second argument is given only while typing in a row; adding or removing a row leaves it
   * out.
   */
  mudar: (itens: T[], texto?: string) => void
  children: (item: T, trocar: (item: T, texto: string) => void, gestos: GestosDoItem) => ReactNode
}

interface GestosDoItem {
  lugar: number
  /** A tecla Enter, numa linha, abre a seguinte. */
  aoConfirmar: () => void
  /**
   * True for the row just opened, whose editor then takes the focus.
   */
  comCursor: boolean
}

/** As linhas de uma lista, de um quadro ou das assinaturas. */
function Itens<T>({ itens, maximo, novo, nomeDoNovo, mudar, children }: PropsDosItens<T>) {
  // The position of the last row opened here, or null before any was. It lives in this component
  // because it concerns the cursor, not the document.
  const [recemAberta, setRecemAberta] = useState<number | null>(null)
  function abrirEm(lugar: number) {
    // Enter reaches this even when the add button is gone, so the limit has to be tested here as
    // well: on a full list the key does nothing.
    if (itens.length >= maximo) return
    setRecemAberta(lugar)
    // toSpliced returns a new array and leaves the one from the props untouched. With rows A and
    // B, Enter on A calls this with 1 and gives A, empty, B.
    mudar(itens.toSpliced(lugar, 0, novo))
  }
  // Edits are named by row and text, so typing in the value of the third row is reported as
  // "2:valor" and does not merge with typing in another row.
  return (
    <div className="flex flex-col gap-1.5">
      {itens.map((item, i) => (
        // Sem id próprio, o item é o do seu lugar; o que se escreve nele vem sempre do modelo.
        <div key={i} className="group/item flex items-start gap-1">
          <div className="min-w-0 flex-1">
            {children(item, (outro, texto) => mudar(itens.with(i, outro), `${i}:${texto}`), {
              lugar: i,
              aoConfirmar: () => abrirEm(i + 1),
              comCursor: recemAberta === i,
            })}
          </div>
          <BotaoRemover
            aria-label={`Tirar a linha ${i + 1}`}
            rotulo="Tirar"
            onClick={() => mudar(itens.toSpliced(i, 1))}
            className="-my-1 opacity-0 group-focus-within/item:opacity-100 group-hover/item:opacity-100 pointer-coarse:opacity-100"
          />
        </div>
      ))}
      {itens.length < maximo && (
        <BotaoAdicionar
          onClick={() => abrirEm(itens.length)}
          className="invisible min-h-7 text-xs group-data-marcado/bloco:visible"
        >
          {nomeDoNovo}
        </BotaoAdicionar>
      )}
    </div>
  )
}

interface PropsDaMedida {
  rotulo: string
  unidade: string
  minimo: number
  maximo: number
  valor: number
  mudar: (valor: number) => void
}

/**
 * A range input reports its value as a string, hence the Number. The unit is printed right after
 * the figure, so it must bring its own space when it wants one: "%" gives 40%, " mm" gives 40 mm.
 */
const Medida = ({ rotulo, unidade, minimo, maximo, valor, mudar }: PropsDaMedida) => (
  <label className="flex items-center gap-2">
    {rotulo}
    <input
      type="range"
      min={minimo}
      max={maximo}
      value={valor}
      onChange={({ target }) => mudar(Number(target.value))}
      className="accent-marca-600"
    />
    <span className="tabular-nums">
      {valor}
      {unidade}
    </span>
  </label>
)

/** O conteúdo de um bloco, escrito onde vai sair. */
export function EditorDoBloco({ bloco, numero, modelo, trocar, registrarFoco, avisar }: Props) {
  // A function that returns an element, not a component: a component type declared here would be
  // new on each render, and React would remount the editor and lose the cursor. The props are
  // spread last, so a caller may override the shared ones.
  const texto = (
    props: Pick<PropsDoEditorDeTexto, 'valor' | 'aoMudar' | 'teto' | 'rotulo'> & Partial<PropsDoEditorDeTexto>,
  ) => <EditorDeTextoComCampos campos={modelo.campos} alvo={modelo.alvo} registrarFoco={registrarFoco} {...props} />
  switch (bloco.tipo) {
    case 'titulo':
      return texto({
        valor: bloco.texto,
        // Spreading the block keeps what this editor does not show, such as its alignment and its
        // printing condition.
        aoMudar: novo => trocar({ ...bloco, texto: novo }, 'texto'),
        teto: 300,
        umaLinha: true,
        semNegrito: true,
        rotulo: 'Título',
        placeholder: 'Título',
        className: `text-base font-bold ${ALINHAR[bloco.alinhamento ?? 'esquerda']}`,
      })
    case 'texto':
      return texto({
        valor: bloco.texto,
        aoMudar: novo => trocar({ ...bloco, texto: novo }, 'texto'),
        teto: L.texto,
        rotulo: 'Texto',
        placeholder: 'Escreva o texto. Digite / para pôr um campo.',
        className: ALINHAR[bloco.alinhamento ?? 'justificado'],
      })
    case 'clausula':
      return (
        <div className="flex flex-col gap-1">
          <div className="flex gap-1.5 font-bold">
            <span className="shrink-0">Cláusula {numero}ª.</span>
            {texto({
              valor: bloco.titulo,
              // Named apart from the clause's text below, so undoing letters in one does not take
              // back letters in the other.
              aoMudar: titulo => trocar({ ...bloco, titulo }, 'titulo'),
              teto: 200,
              umaLinha: true,
              semNegrito: true,
              rotulo: 'Nome da cláusula',
              placeholder: 'Nome da cláusula',
            })}
          </div>
          {texto({
            valor: bloco.texto,
            aoMudar: novo => trocar({ ...bloco, texto: novo }, 'texto'),
            teto: L.texto,
            rotulo: 'Texto da cláusula',
            placeholder: 'O que esta cláusula diz',
            className: ALINHAR.justificado,
          })}
        </div>
      )
    case 'lista':
      return (
        <Itens
          itens={bloco.itens}
          maximo={L.itens}
          novo=""
          nomeDoNovo="Item"
          mudar={(itens, grupo) => trocar({ ...bloco, itens }, grupo)}
        >
          {(item, mudarItem, { lugar, ...gestos }) => (
            <div className="flex gap-2">
              <span aria-hidden className="w-5 shrink-0 text-right">
                {bloco.ordenada ? `${lugar + 1}.` : '•'}
              </span>
              {texto({
                valor: item,
                // Items keep their bold marks, as semNegrito is not set, and those marks count
                // towards the 600. The gestures spread below let Enter open the next item and put
                // the cursor in a new one.
                aoMudar: novo => mudarItem(novo, 'item'),
                teto: 600,
                umaLinha: true,
                rotulo: `Item ${lugar + 1}`,
                placeholder: 'Item',
                ...gestos,
              })}
            </div>
          )}
        </Itens>
      )
    case 'quadro':
      return (
        <div className="flex flex-col gap-1.5">
          {texto({
            valor: bloco.titulo ?? '',
            // The title is optional: a block without one is edited as an empty text, and clearing
            // the text stores an empty string.
            aoMudar: titulo => trocar({ ...bloco, titulo }, 'titulo'),
            teto: 120,
            umaLinha: true,
            semNegrito: true,
            rotulo: 'Nome do quadro',
            placeholder: 'Nome do quadro (opcional)',
            className: 'font-bold',
          })}
          <Itens
            itens={bloco.linhas}
            maximo={L.itens}
            novo={{ rotulo: '', valor: '' }}
            nomeDoNovo="Linha"
            mudar={(linhas, grupo) => trocar({ ...bloco, linhas }, grupo)}
          >
            {(linha, mudarLinha, { lugar, ...gestos }) => (
              <div className="grid grid-cols-[1fr_2fr] divide-x divide-slate-300 border border-slate-300">
                <div className="bg-slate-50 px-2 py-1 text-slate-600">
                  {texto({
                    valor: linha.rotulo,
                    // Only the name of the row receives the gestures, so a new row starts with the
                    // cursor here and Enter here opens the one after it.
                    aoMudar: rotulo => mudarLinha({ ...linha, rotulo }, 'rotulo'),
                    teto: 120,
                    umaLinha: true,
                    semNegrito: true,
                    rotulo: `Nome da linha ${lugar + 1}`,
                    placeholder: 'Nome',
                    ...gestos,
                  })}
                </div>
                <div className="px-2 py-1">
                  {texto({
                    valor: linha.valor,
                    // This text may run over several lines, so Enter breaks the line instead of
                    // opening a row.
                    aoMudar: valor => mudarLinha({ ...linha, valor }, 'valor'),
                    teto: 600,
                    rotulo: `Valor da linha ${lugar + 1}`,
                    placeholder: 'Valor',
                  })}
                </div>
              </div>
            )}
          </Itens>
        </div>
      )
    case 'destaque':
      return (
        <div className="rounded border border-slate-400 bg-slate-50 px-4 py-3">
          {texto({
            valor: bloco.texto,
            aoMudar: novo => trocar({ ...bloco, texto: novo }, 'texto'),
            teto: 4000,
            rotulo: 'Destaque',
            placeholder: 'O aviso que sai dentro da caixa',
          })}
        </div>
      )
    case 'assinaturas':
      return (
        <Itens
          itens={bloco.lados}
          maximo={8}
          novo={{ nome: '' }}
          nomeDoNovo="Quem assina"
          mudar={(lados, grupo) => trocar({ ...bloco, lados }, grupo)}
        >
          {(lado, mudarLado, { lugar, ...gestos }) => (
            <div className="mx-auto mt-5 max-w-72 border-t border-slate-500 pt-1 text-center">
              {texto({
                valor: lado.nome,
                aoMudar: nome => mudarLado({ ...lado, nome }, 'nome'),
                teto: 160,
                umaLinha: true,
                semNegrito: true,
                rotulo: `Quem assina ${lugar + 1}`,
                placeholder: 'Quem assina',
                className: 'font-bold',
                ...gestos,
              })}
              {texto({
                valor: lado.detalhe ?? '',
                // Without the gestures, Enter does nothing in this text: the editor blocks the
                // line break and has no aoConfirmar to call. Passing comCursor here too would make
                // it compete with the name for the focus.
                aoMudar: detalhe => mudarLado({ ...lado, detalhe }, 'detalhe'),
                teto: 160,
                umaLinha: true,
                semNegrito: true,
                rotulo: `Documento ou cargo ${lugar + 1}`,
                placeholder: 'Documento ou cargo (opcional)',
                className: 'text-xs text-slate-600',
              })}
            </div>
          )}
        </Itens>
      )
    case 'imagem':
      return (
        <div className={ALINHAR[bloco.alinhamento ?? 'esquerda']}>
          <img src={bloco.dataUrl} alt="" style={{ width: `${bloco.larguraPct}%` }} className="inline-block" />
          <div className="mt-2 flex flex-wrap items-center gap-3 text-xs text-slate-600">
            <Medida
              rotulo="Largura"
              unidade="%"
              minimo={10}
              maximo={100}
              valor={bloco.larguraPct}
              mudar={larguraPct => trocar({ ...bloco, larguraPct }, 'largura')}
            />
            <label className="cursor-pointer font-medium text-marca-700 hover:underline">
              Trocar imagem
              <input
                type="file"
                accept={IMAGENS_ACEITAS}
                className="sr-only"
                onChange={({ target }) => {
                  // The file is taken from the input before the next line clears it. The new image
                  // is sent without a text name, unlike the steps of the width slider, which share
                  // "largura".
                  void lerImagemDoBloco(target.files?.[0], dataUrl => trocar({ ...bloco, dataUrl }), avisar)
                  // A file input fires no change event when the same file is picked twice;
                  // clearing it lets the user choose that file again.
                  target.value = ''
                }}
              />
            </label>
          </div>
        </div>
      )
    case 'espaco':
      // The height is a minimum, so at 2 mm the box still grows to fit the slider and looks taller
      // on screen than the value it shows.
      return (
        <div
          className="flex items-center justify-center gap-2 bg-slate-50 text-xs text-slate-600"
          style={{ minHeight: `${bloco.alturaMm}mm` }}
        >
          <Medida
            rotulo="Espaço"
            unidade=" mm"
            minimo={2}
            maximo={120}
            valor={bloco.alturaMm}
            mudar={alturaMm => trocar({ ...bloco, alturaMm }, 'altura')}
          />
        </div>
      )
    case 'quebra':
      // A page break has nothing to edit, so it is shown as a plain marker and never calls trocar.
      return (
        <p className="border-t-2 border-dashed border-slate-300 pt-1 text-center text-xs text-slate-500">Nova folha</p>
      )
  }
}
