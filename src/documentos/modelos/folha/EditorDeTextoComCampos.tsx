import { type ClipboardEvent, type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CaixaDeOpcoes } from '@/data/ui/janelas/CaixaDeOpcoes'
import { ListaFlutuante } from '@/data/ui/janelas/ListaFlutuante'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { AlvoDoModelo, PerguntaDoModelo } from '../modelo'
import { type CampoDoPainel, camposDoPainel } from '../paineis/camposDoPainel'
import { etiquetaEmHtml, lerCampoRico, textoColado, textoEmCampoRico } from './campoRico'

/** O campo em que se escreve, para quem lhe acrescenta alguma coisa de fora. */
export interface CampoComCursor {
  /** Falso, se o campo já não está na tela. */
  inserir: (chave: string) => boolean
  negritar: () => void
}

export interface PropsDoEditorDeTexto {
  valor: string
  aoMudar: (texto: string) => void
  registrarFoco: (campo: CampoComCursor) => void
  campos: readonly PerguntaDoModelo[]
  alvo: AlvoDoModelo
  umaLinha?: boolean
  /** O papel imprime este texto sem negrito. */
  semNegrito?: boolean
  /** O tamanho máximo do texto guardado. */
  teto: number
  rotulo: string
  placeholder?: string
  className?: string
  onFocus?: () => void
  /** Numa linha só, o que a tecla Enter faz. */
  aoConfirmar?: () => void
  /** Nasce com o cursor dentro. */
  comCursor?: boolean
}

const PEDIDO_DE_CAMPO = /(?:^|\s)\/([\p{L}\d ]{0,24})$/u

function cursorNoFim(campo: HTMLElement) {
  const selecao = getSelection()
  selecao?.selectAllChildren(campo)
  selecao?.collapseToEnd()
}

/** O cursor, quando está dentro do campo. */
function cursorEm(campo: HTMLElement | null): Range | null {
  const selecao = getSelection()
  const lugar = selecao?.rangeCount ? selecao.getRangeAt(0) : null
  return lugar && campo?.contains(lugar.commonAncestorContainer) ? lugar : null
}

/** O "/palavra" que se acabou de escrever, e onde ele está. */
function pedidoNoCursor(campo: HTMLElement | null): { busca: string; lugar: Range } | null {
  const cursor = cursorEm(campo)
  if (!cursor?.collapsed || cursor.startContainer.nodeType !== Node.TEXT_NODE) return null
  const antes = (cursor.startContainer.nodeValue ?? '').slice(0, cursor.startOffset)
  const [, busca] = PEDIDO_DE_CAMPO.exec(antes) ?? []
  if (busca === undefined) return null
  const lugar = cursor.cloneRange()
  lugar.setStart(cursor.startContainer, cursor.startOffset - busca.length - 1)
  return { busca, lugar }
}

/** Um texto em que os campos aparecem pelo nome; "/" oferece os que há. */
export function EditorDeTextoComCampos({
  valor,
  aoMudar,
  registrarFoco,
  campos,
  alvo,
  umaLinha,
  semNegrito,
  teto,
  rotulo,
  placeholder,
  className,
  onFocus,
  aoConfirmar,
  comCursor,
}: PropsDoEditorDeTexto) {
  const id = useId()
  const notify = useToast()
  const caixa = useRef<HTMLDivElement>(null)
  const mostrado = useRef('')
  const guardado = useRef<Range | null>(null)
  const [pedido, setPedido] = useState<{ busca: string; marcada: number } | null>(null)
  const nomes = campos.map(({ chave, rotulo }) => `${chave}=${rotulo}`).join('\n')
  const achados = pedido
    ? buscarEOrdenar(camposDoPainel(alvo, campos), pedido.busca, ({ rotulo }) => rotulo, {
        extraDe: ({ grupo }) => grupo,
        manterOrdemSemBusca: true,
      })
    : []
  const aberta = achados.length > 0

  // Só se redesenha o que veio de fora (desfazer, outra versão, uma pergunta com outro nome): escrever não move o cursor.
  // biome-ignore lint/correctness/useExhaustiveDependencies: os nomes dizem tudo o que das perguntas se mostra aqui.
  useLayoutEffect(() => {
    const campo = caixa.current!
    const html = textoEmCampoRico(valor, campos)
    if (valor === mostrado.current && campo.dataset.nomes === nomes) return
    const temCursor = document.activeElement === campo
    campo.innerHTML = html
    campo.dataset.nomes = nomes
    mostrado.current = valor
    guardado.current = null
    if (temCursor) cursorNoFim(campo)
  }, [valor, nomes])

  useLayoutEffect(() => {
    if (comCursor) caixa.current?.focus()
  }, [comCursor])

  function comoSeGuarda(texto: string): string {
    const emLinhas = umaLinha ? texto.replaceAll('\n', ' ') : texto
    return semNegrito ? emLinhas.replaceAll('**', '') : emLinhas
  }

  /** Falso, se o texto não coube, e voltou ao que era. */
  function ler(): boolean {
    const campo = caixa.current!
    const texto = comoSeGuarda(lerCampoRico(campo))
    if (texto.length > teto) {
      campo.innerHTML = textoEmCampoRico(mostrado.current, campos)
      cursorNoFim(campo)
      return false
    }
    // Um resto de linha que o navegador deixa esconderia o exemplo do campo vazio.
    if (!texto && !campo.textContent) campo.replaceChildren()
    if (texto !== mostrado.current) {
      mostrado.current = texto
      aoMudar(texto)
    }
    return true
  }

  function inserirHtml(html: string, lugar = cursorEm(caixa.current) ?? guardado.current) {
    const campo = caixa.current!
    campo.focus()
    const onde = lugar ?? document.createRange()
    if (!lugar) {
      onde.selectNodeContents(campo)
      onde.collapse(false)
    }
    onde.deleteContents()
    const novo = onde.createContextualFragment(html)
    onde.insertNode(novo)
    onde.collapse(false)
    const selecao = getSelection()
    selecao?.removeAllRanges()
    selecao?.addRange(onde)
    return ler()
  }

  // Quem guarda o campo usa-o depois de outras mudanças: gravar por cima do modelo de quando ele ganhou o foco as perderia.
  const deAgora = useRef({ ler, inserirHtml, campos })
  useLayoutEffect(() => {
    deAgora.current = { ler, inserirHtml, campos }
  })

  function escolher(campo: CampoDoPainel | undefined) {
    const lugar = pedidoNoCursor(caixa.current)?.lugar
    setPedido(null)
    if (campo && lugar) inserirHtml(etiquetaEmHtml(campo.chave, campos), lugar)
  }

  function conferirPedido() {
    const feito = pedidoNoCursor(caixa.current)
    setPedido(feito && { busca: feito.busca, marcada: 0 })
  }

  function aoTeclar(evento: KeyboardEvent) {
    const andar = (passo: number) =>
      setPedido(atual => atual && { ...atual, marcada: (atual.marcada + passo + achados.length) % achados.length })
    const naLista: Record<string, () => void> = {
      ArrowDown: () => andar(1),
      ArrowUp: () => andar(-1),
      Enter: () => escolher(achados[pedido?.marcada ?? 0]),
      Tab: () => escolher(achados[pedido?.marcada ?? 0]),
      Escape: () => setPedido(null),
    }
    const daLista = aberta && naLista[evento.key]
    if (daLista) {
      evento.preventDefault()
      evento.stopPropagation()
      daLista()
    } else if (evento.key === 'Enter' && umaLinha) {
      evento.preventDefault()
      aoConfirmar?.()
    } else if (semNegrito && evento.key.toLowerCase() === 'b' && (evento.ctrlKey || evento.metaKey))
      evento.preventDefault()
  }

  function aoColar(evento: ClipboardEvent) {
    evento.preventDefault()
    const coube = inserirHtml(textoEmCampoRico(comoSeGuarda(textoColado(evento.clipboardData)), campos))
    if (!coube) notify(`O que você colou não cabe: aqui vão até ${teto.toLocaleString('pt-BR')} letras.`, 'error')
  }

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: um campo de texto do navegador não mostra etiquetas nem negrito. */}
      <div
        ref={caixa}
        role="textbox"
        tabIndex={0}
        contentEditable
        suppressContentEditableWarning
        // O texto guarda-se como se lê aqui.
        translate="no"
        aria-label={rotulo}
        aria-multiline={!umaLinha}
        aria-controls={aberta ? id : undefined}
        aria-activedescendant={aberta ? `${id}-${pedido?.marcada}` : undefined}
        data-exemplo={placeholder}
        onInput={() => {
          ler()
          conferirPedido()
        }}
        onKeyDown={aoTeclar}
        onPaste={aoColar}
        onDrop={evento => evento.preventDefault()}
        onFocus={() => {
          registrarFoco({
            inserir(chave) {
              if (!caixa.current) return false
              deAgora.current.inserirHtml(etiquetaEmHtml(chave, deAgora.current.campos))
              return true
            },
            negritar() {
              document.execCommand('bold')
              deAgora.current.ler()
            },
          })
          onFocus?.()
        }}
        onBlur={() => {
          guardado.current = cursorEm(caixa.current)?.cloneRange() ?? guardado.current
          setPedido(null)
        }}
        className={juntarClasses(
          'min-h-[1.6em] w-full min-w-0 rounded-sm outline-none break-words whitespace-pre-wrap focus-visible:outline-none',
          'empty:before:text-slate-500 empty:before:content-[attr(data-exemplo)]',
          className,
        )}
      />
      {aberta && (
        <ListaFlutuante ancora={caixa} aoApertarFora={() => setPedido(null)}>
          <CaixaDeOpcoes id={id} rotulo="Campos" opcoes={achados} marcada={pedido?.marcada ?? 0}>
            {(campo, lugar) => (
              // biome-ignore lint/a11y: o teclado da lista fica no texto, que anuncia a opção marcada.
              <div
                key={campo.chave}
                id={`${id}-${lugar}`}
                role="option"
                aria-selected={lugar === pedido?.marcada}
                onClick={() => escolher(campo)}
                className={juntarClasses(
                  'alvo flex cursor-pointer items-center gap-2 rounded-md px-2.5 py-1.5 leading-5',
                  lugar === pedido?.marcada ? 'opcao-marcada' : 'hover:bg-slate-100',
                )}
              >
                <span className="min-w-0 flex-1 truncate">{campo.rotulo}</span>
                <span className="shrink-0 text-xs text-slate-500">{campo.grupo}</span>
              </div>
            )}
          </CaixaDeOpcoes>
        </ListaFlutuante>
      )}
    </>
  )
}
