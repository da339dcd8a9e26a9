/*
 * Puts a whole deck together as one HTML page: it picks the slides that go out, composes each one,
 * gathers the CSS they need and adds the scripts that present and print. `montarPaginaDoDeck`
 * keeps every image in place and also returns the scripts on their own; `htmlDoDeck` passes that
 * same HTML through `juntarImagensRepetidas`.
 */
import { regrasDasFontes } from '@/data/fontes/fontesDoEstudio'
import { escaparHtml } from '@/data/papel/html'
import { htmlDoSlide } from './comporSlide'
import { cssDaPagina } from './estiloDaPagina'
import { cssDoDeck } from './estiloDoDeck'
import { formatosDoDeck } from './formatos'
import { juntarImagensRepetidas } from './juntarImagens'
import { ligarImpressao, roteiroDaLeitura, roteiroDoApresentador } from './roteiros'
import { slidesQueSaem } from './slidesDoDeck'
import { variaveisDoTema } from './temas'
import type { ContextoDoDeck, LayoutDeSlide } from './tipos'

export interface OpcoesDoArquivo {
  titulo: string
  /** A barra com os botões de apresentar e de imprimir. */
  presenter?: boolean
  /** A cópia do cliente: sem as notas de quem apresenta, e diz quanto de cada slide foi lido. */
  publico?: boolean
}

const emJson = (valor: unknown): string => JSON.stringify(valor).replaceAll('<', '\\u003c')

function barra(publico: boolean): string {
  const notas = publico ? '' : ' · N mostra as notas'
  return `<div class="tk-barra"><button type="button" class="tk-prim" data-apresentar>\u25b6 Apresentar</button><button type="button" data-imprimir>Imprimir ou salvar PDF</button><span>Na apresentação: setas, espaço ou toque${notas} · Esc sai</span></div>`
}

export interface PaginaDoDeck {
  /** Cada imagem ainda no lugar dela: é esta que vira PDF. */
  html: string
  /** O que a página roda, na ordem. */
  scripts: string[]
}

export function montarPaginaDoDeck(
  contexto: ContextoDoDeck,
  layouts: ReadonlyMap<string, LayoutDeSlide>,
  { titulo, presenter = false, publico = false }: OpcoesDoArquivo,
): PaginaDoDeck {
  const { formato, tema } = contexto
  const { w, h, mm } = formatosDoDeck[formato]
  const saem = slidesQueSaem(contexto, layouts)
  // Numbers and total count only the slides that go out, so one left out leaves no gap in the
  // numbering.
  const slides = saem.map((slide, i) => htmlDoSlide(contexto, slide, i + 1, saem.length, layouts.get(slide.layout)))
  // A set, so a layout used by several slides adds its CSS once; slides whose layout isn't found
  // add none.
  const usados = new Set(saem.map(slide => layouts.get(slide.layout)).filter(layout => layout !== undefined))
  // Order matters: layouts override the deck's base, and the page's rules, with the print ones,
  // come after both.
  const estilo = [
    regrasDasFontes([tema.fonteTitulo, tema.fonteCorpo]),
    `@page{size:${mm[0]}mm ${mm[1]}mm;margin:0}`,
    cssDoDeck,
    ...[...usados].map(layout => layout.css),
    cssDaPagina(formato),
  ]
  // Follows the order of `saem`, one entry per slide. The public copy gets an empty list, so the
  // notes aren't in its source at all.
  const notas = publico ? [] : saem.map(slide => slide.notas)
  // The globals go first because scripts run in order. The others are pasted as source text and
  // called with `window`, so they can't use anything from their module's scope.
  const scripts = [
    `window.__notasDoDeck=${emJson(notas)};window.__larguraDoSlide=${w};window.__alturaDoSlide=${h}`,
    `(${roteiroDoApresentador})(window)`,
    `(${ligarImpressao})(window)`,
  ]
  if (publico) scripts.push(`(${roteiroDaLeitura})(window)`)
  const html = [
    '<!doctype html><html lang="pt-BR"><head><meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width,initial-scale=1">',
    publico ? '<meta name="robots" content="noindex,nofollow">' : '',
    `<title>${escaparHtml(titulo)}</title><style>${estilo.join('\n')}</style></head>`,
    `<body class="tk-deck ti-${tema.estiloTitulo} tk-tela" style="${escaparHtml(variaveisDoTema(tema))}">`,
    presenter ? barra(publico) : '',
    `<div class="tk-pilha">${slides.join('')}</div>`,
    '<div class="tk-palco"></div><div class="tk-notas"></div>',
    '<div class="tk-hud"><span class="tk-cont"></span><span class="tk-tempo"></span></div>',
    '<button type="button" class="tk-sair" aria-label="Sair da apresentação">×</button>',
    ...scripts.map(script => `<script>${script}</script>`),
    '</body></html>',
  ].join('')
  return { html, scripts }
}

/** A apresentação num arquivo só. As fontes ainda vão pelo endereço: quem o entrega as põe dentro, com `embutirFontes`. */
export const htmlDoDeck = (
  contexto: ContextoDoDeck,
  layouts: ReadonlyMap<string, LayoutDeSlide>,
  opcoes: OpcoesDoArquivo,
): string => juntarImagensRepetidas(montarPaginaDoDeck(contexto, layouts, opcoes).html)
