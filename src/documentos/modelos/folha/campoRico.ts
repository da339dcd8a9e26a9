import { escaparHtml } from '@/data/papel/html'
import { campoAutomatico, rotuloDoCampo } from '../campos/camposAutomaticos'
import { CAMPO_NO_TEXTO } from '../campos/chaves'
import type { PerguntaDoModelo } from '../modelo'

const CHAVE = /^[a-z][a-z0-9_.]*$/
const SEM_LARGURA = /[\u200b\ufeff]/g
const ABREM_LINHA = new Set(['DIV', 'P', 'LI'])

/** Um campo dentro do texto: vê-se o nome dele, e não se escreve dentro. */
const ESTILO_DA_ETIQUETA =
  'mx-px rounded bg-marca-50 px-1 py-px text-marca-800 ring-1 ring-marca-200 ring-inset select-all'

/** "Data de hoje" já diz de onde vem; "Nome", não. */
function nomeNaEtiqueta(chave: string, perguntas: readonly PerguntaDoModelo[]): string {
  const campo = campoAutomatico(chave)
  return campo?.fonte === 'Data e número' ? campo.rotulo : rotuloDoCampo(chave, perguntas)
}

// O caractere sem largura deixa pôr o cursor depois de uma etiqueta que termina a linha.
export const etiquetaEmHtml = (chave: string, perguntas: readonly PerguntaDoModelo[]): string =>
  `<span data-campo="${escaparHtml(chave)}" contenteditable="false" class="${ESTILO_DA_ETIQUETA}">${escaparHtml(nomeNaEtiqueta(chave, perguntas))}</span>\u200b`

/** O texto guardado, como se mostra no campo em que ele se edita. */
export const textoEmCampoRico = (texto: string, perguntas: readonly PerguntaDoModelo[]): string =>
  escaparHtml(texto)
    .replace(/\*\*([^*\r\n]+)\*\*/g, '<b>$1</b>')
    .replace(CAMPO_NO_TEXTO, (escrito, chave: string) =>
      CHAVE.test(chave.toLowerCase()) ? etiquetaEmHtml(chave.toLowerCase(), perguntas) : escrito,
    )
    .replace(/\r\n?|\n/g, '<br>')

function ehNegrito({ tagName, style }: HTMLElement): boolean {
  const { fontWeight } = style
  return tagName === 'B' || tagName === 'STRONG' || fontWeight === 'bold' || Number(fontWeight) >= 600
}

interface Trecho {
  texto: string
  negrito: boolean
}

/** O negrito não atravessa linhas, e um asterisco dentro dele o fecharia. */
const comAsteriscos = ({ texto, negrito }: Trecho): string =>
  negrito ? texto.replace(/[^*\n]*[^*\n\s][^*\n]*/g, '**$&**') : texto

/** O que está escrito no campo, como se guarda: os campos entre chaves e o negrito entre asteriscos. */
export function lerCampoRico(campo: Node): string {
  const trechos: Trecho[] = []
  function escrever(texto: string, negrito: boolean) {
    const ultimo = trechos.at(-1)
    if (ultimo?.negrito === negrito) ultimo.texto += texto
    else if (texto) trechos.push({ texto, negrito })
  }
  function ler(no: Node, negrito: boolean) {
    for (const filho of no.childNodes) {
      if (filho.nodeType === Node.TEXT_NODE)
        escrever((filho.nodeValue ?? '').replaceAll('\u00a0', ' ').replace(SEM_LARGURA, ''), negrito)
      if (!(filho instanceof HTMLElement)) continue
      const { campo } = filho.dataset
      if (campo !== undefined) {
        if (CHAVE.test(campo)) escrever(`{{${campo}}}`, negrito)
        continue
      }
      if (filho.tagName === 'BR') escrever('\n', negrito)
      const jaEscrito = trechos.at(-1)?.texto
      if (ABREM_LINHA.has(filho.tagName) && jaEscrito && !jaEscrito.endsWith('\n')) escrever('\n', negrito)
      ler(filho, negrito || ehNegrito(filho))
    }
  }
  ler(campo, false)
  return trechos.map(comAsteriscos).join('').replace(/\n+$/, '')
}

/** O que se colou, só com o que um modelo guarda: texto, linhas, negrito e campos. */
export function textoColado(dados: Pick<DataTransfer, 'getData'>): string {
  const html = dados.getData('text/html')
  if (!html) return dados.getData('text/plain').replace(/\r\n?/g, '\n')
  // Um documento à parte: nada do que veio corre, nem busca imagens.
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const fora of body.querySelectorAll('style, script, title')) fora.remove()
  // Noutros programas, cada parágrafo é um; aqui separa-os uma linha em branco.
  for (const paragrafo of body.querySelectorAll('p + p')) paragrafo.prepend(document.createElement('br'))
  const andar = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT)
  while (andar.nextNode()) {
    const no = andar.currentNode
    no.nodeValue = (no.nodeValue ?? '').replace(/[ \t\r\n]+/g, ' ')
  }
  return lerCampoRico(body)
}
