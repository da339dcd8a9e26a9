import { agoraEmMs, horaDoInstante } from '../calendario/fuso'
import { diaBr } from '../calendario/textos'
import { ehCorDaMarca } from '../ui/cor'
import { ajustarTextos, apertarTabelas, marcarFolhasCurtas } from './ajuste'
import type { DensidadeDoPapel } from './blocos'
import { COR_DO_TEXTO, type DesenhoDoLayout, FONTES_DO_LAYOUT, LARGURA_DA_FAIXA, normalizarLayout } from './desenho'
import {
  ENDERECO_DA_FONTE,
  estiloDoLayout,
  fonteEmbutida,
  marcaQueCabe,
  type Orientacao,
  regraDaPagina,
} from './estilo'
import { corDoSelo, corSobre, type DadosDaFaixa, ehImagemDoPapel, htmlDaFaixa, type SeloDoPapel } from './faixas'
import { escaparHtml, partirPalavrasCompridas, textoEscapadoEmHtml } from './html'
import { layoutDoPapel, type MarcaDoPapel, marcaComIdentidade } from './layouts'

export interface Papel {
  /** O tipo do papel: escolhe o cabeçalho, o rodapé e os textos da empresa. */
  relatorio: string
  marca: MarcaDoPapel
  titulo: string
  identificacao?: string | null
  selo?: SeloDoPapel | null
  /** HTML; não se usa quando há `paginas`. */
  corpo: string
  /** HTML de cada folha, que sai com o cabeçalho e o rodapé do papel. */
  paginas?: readonly string[]
  /** As folhas são vias do mesmo documento. */
  vias?: boolean
  /** Dito por quem monta cada folha por conta própria. Toda entrada de `paginas` já é uma folha. */
  folhaPorPagina?: boolean
  /** HTML. */
  rodape?: string | null
  tituloJanela?: string
  orientacao?: 'paisagem'
  fonte?: 'moderna' | 'sistema'
  densidade?: DensidadeDoPapel
  /** `false` deixa o cabeçalho do sistema só na primeira página; o desenhado pela empresa sai em todas. */
  repetirTopo?: boolean
  estiloExtra?: string
  emitidoEm?: unknown
  /** Um desenho para este papel no lugar do que está salvo; nulo é o cabeçalho do sistema. */
  layout?: DesenhoDoLayout | null
}

/** O nome do elemento em que o papel leva o que o PDF escreve por conta própria: a marca-d'água e a numeração. */
export const META_DAS_MARCAS = 'marcas-do-papel'

export function valoresDoLayout(papel: Papel, agora: unknown): Record<string, string> {
  const instante = papel.emitidoEm ?? agora
  return {
    empresa: papel.marca.empresa,
    'empresa.linha': (papel.marca.sublinha ?? '')
      .split(/\r?\n/)
      .map(linha => linha.trim())
      .filter(Boolean)
      .join(' · '),
    'documento.titulo': papel.titulo,
    'documento.numero': papel.identificacao ?? '',
    'documento.selo': papel.selo?.texto ?? '',
    data: diaBr(instante),
    hora: horaDoInstante(instante),
  }
}

function htmlDaEtiqueta(selo: SeloDoPapel | null | undefined): string {
  if (!selo?.texto) return ''
  const fundo = ehCorDaMarca(selo.cor) && corDoSelo(selo, selo.cor)
  const estilo = fundo ? ` style="background:${fundo};color:${corSobre(fundo)}"` : ''
  return `<div><span class="selo"${estilo}>${escaparHtml(selo.texto)}</span></div>`
}

function topoPadrao({ marca, titulo, identificacao, selo }: Papel): string {
  const logo = ehImagemDoPapel(marca.logoDataUrl) ? `<img src="${escaparHtml(marca.logoDataUrl)}" alt=""/>` : ''
  const sublinha = marca.sublinha ? `<div class="sub">${textoEscapadoEmHtml(marca.sublinha)}</div>` : ''
  const numero = identificacao ? `<div class="num">${escaparHtml(identificacao)}</div>` : ''
  return `<header class="topo"><div class="marca">${logo}<div><div class="nome">${escaparHtml(marca.empresa)}</div>${sublinha}</div></div><div class="doc"><div class="rot">${escaparHtml(titulo)}</div>${numero}${htmlDaEtiqueta(selo)}</div></header>`
}

interface PartesDaFolha {
  topo: string
  rodape: string
  reserva: string
  repeteTopo: boolean
}

const ABRE_O_CORPO = '<div class="corpo">'
const ABRE_O_PE = '<tfoot><tr><td><div class="rodape-tela">'

function htmlDaFolha(corpo: string, rotulo: string, { topo, rodape, reserva, repeteTopo }: PartesDaFolha): string {
  const pe = rodape
    ? `${ABRE_O_PE}${rodape}</div><div class="reserva-rodape" aria-hidden="true">${reserva}</div></td></tr></tfoot>`
    : ''
  return `<section class="folha"${rotulo && ` aria-label="${rotulo}"`}><table class="quadro${repeteTopo ? '' : ' topo-uma-vez'}" role="presentation"><thead><tr><td>${topo}</td></tr></thead><tbody><tr><td>${ABRE_O_CORPO}${corpo}</div></td></tr></tbody>${pe}</table></section>`
}

/** Em décimos de milímetro. */
const LARGURA_IMPRESSA: Record<Orientacao, number> = { retrato: LARGURA_DA_FAIXA, paisagem: 2770 }

const AJUSTE_NO_PAPEL = `<script>document.fonts.ready.then(() => {
  (${ajustarTextos})(document);
  (${apertarTabelas})(document);
  (${marcarFolhasCurtas})(document)
})</script>`
const IMPRESSAO_NO_PAPEL = `<script>/* ESPERAR AS FOTOS: uma imagem que ainda não chegou sairia em branco. */
addEventListener('load', async () => {
  await Promise.all([document.fonts.ready, ...[...document.images].map(imagem => imagem.decode().catch(() => {}))])
  window.print()
})</script>`

const enderecoDaFonte = (): string => (globalThis.location?.origin ?? '') + ENDERECO_DA_FONTE

const usaFonteDoPapel = (layout: DesenhoDoLayout | null): boolean =>
  layout !== null &&
  (layout.tema.fonte === 'moderna' ||
    [layout.topo, layout.rodape].some(faixa =>
      faixa?.elementos.some(elemento => elemento.tipo === 'texto' && elemento.fonte === 'moderna'),
    ))

function marcasDoLayout({ marcaDagua, numeracao }: DesenhoDoLayout): string {
  const marcas = { agua: marcaDagua.ativo ? marcaDagua : null, numeracao: numeracao.ativo ? numeracao : null }
  return marcas.agua || marcas.numeracao
    ? `<meta name="${META_DAS_MARCAS}" content="${escaparHtml(JSON.stringify(marcas))}"/>`
    : ''
}

/** O documento completo, pronto para a janela que imprime, para a prévia, para o PDF ou para o portal. */
export function montarPapel(pedido: Papel): string {
  const papel = { ...pedido, marca: marcaComIdentidade(pedido.marca) }
  const orientacao: Orientacao = papel.orientacao ?? 'retrato'
  const desenho = papel.layout === undefined ? layoutDoPapel(papel.relatorio) : normalizarLayout(papel.layout)
  const layout = desenho && { ...desenho, marcaDagua: marcaQueCabe(desenho.marcaDagua, orientacao) }
  const corDaMarca = layout?.tema.corMarca ?? (ehCorDaMarca(papel.marca.cor) ? papel.marca.cor : COR_DO_TEXTO)
  const dados: DadosDaFaixa = {
    valores: valoresDoLayout(papel, agoraEmMs()),
    corDaMarca,
    logo: papel.marca.logoDataUrl ?? null,
    selo: papel.selo ?? null,
    largura: LARGURA_IMPRESSA[orientacao],
  }
  const textoDoRodape = papel.rodape ? `<div class="rodape">${papel.rodape}</div>` : ''
  const rodape = textoDoRodape + (layout ? htmlDaFaixa(layout, 'rodape', dados) : '')
  const partes: PartesDaFolha = {
    topo: layout ? htmlDaFaixa(layout, 'topo', dados) : topoPadrao(papel),
    rodape,
    // Só a altura da faixa: as imagens dela não precisam ir três vezes no papel.
    reserva: layout?.rodape
      ? `${textoDoRodape}<div class="faixa faixa-rodape" style="height:${layout.rodape.altura / 10}mm"></div>`
      : textoDoRodape,
    repeteTopo: layout !== null || papel.repetirTopo !== false,
  }
  const paginas = papel.paginas?.length ? papel.paginas : [papel.corpo]
  const nomeDaFolha = (i: number) => (paginas.length === 1 ? '' : papel.vias ? `${i + 1}ª via` : `Folha ${i + 1}`)
  const folhas = partirPalavrasCompridas(paginas.map((corpo, i) => htmlDaFolha(corpo, nomeDaFolha(i), partes)).join(''))

  const moderna = papel.fonte === 'moderna'
  const fonte = FONTES_DO_LAYOUT[moderna ? 'moderna' : (layout?.tema.fonte ?? 'sistema')].pilha
  const estilo = [
    moderna || usaFonteDoPapel(layout) ? fonteEmbutida(enderecoDaFonte()) : '',
    regraDaPagina(orientacao, layout?.numeracao, fonte),
    estiloDoLayout({ layout, fonte, corDaMarca, corSobreAMarca: corSobre(corDaMarca) }),
    // O estilo de quem chama não pode fechar a folha de estilo e virar outra coisa.
    (papel.estiloExtra ?? '').replaceAll('</', '<\\/'),
  ].join('\n')
  const marcaDagua = layout?.marcaDagua.ativo
    ? `<div class="marca-dagua" aria-hidden="true">${escaparHtml(layout.marcaDagua.texto)}</div>`
    : ''

  return `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"/><meta name="viewport" content="width=device-width"/>
<title>${escaparHtml(papel.tituloJanela || papel.titulo)}</title>${layout ? marcasDoLayout(layout) : ''}
<style>${estilo}</style></head>
<body class="${papel.densidade ?? 'confortavel'}"${orientacao === 'paisagem' ? ' data-orientacao="paisagem"' : ''}>${marcaDagua}${folhas}${
    rodape ? `<div class="rodape-papel">${rodape}</div>` : ''
  }${AJUSTE_NO_PAPEL}${IMPRESSAO_NO_PAPEL}</body></html>`
}

/**
 * O que o papel diz, sem o cabeçalho, o rodapé e a aparência: dois papéis que só diferem nisso têm o mesmo conteúdo. As
 * medidas também saem, porque a altura do cabeçalho muda a das linhas.
 */
export const conteudoDoPapel = (html: string): string => {
  const [, ...folhas] = html.split('<section class="folha"')
  if (!folhas.length) return html.replaceAll('<wbr>', '')
  return folhas
    .map(folha => {
      const pe = folha.lastIndexOf(ABRE_O_PE)
      const fim = pe < 0 ? folha.lastIndexOf('</table></section>') : pe
      return folha.slice(folha.indexOf(ABRE_O_CORPO), fim).replace(/ (?:style|class)="[^"]*"|<wbr>/g, '')
    })
    .join('')
}

const CORPO = /<body\b([^>]*)>([\s\S]*?)<\/body>/i
const SCRIPTS = /<script\b[\s\S]*?<\/script>/gi

/** Vários papéis num documento só, para sair numa impressão. Cada um fica com o seu rodapé. */
export function costurarPapeis(htmls: readonly string[]): string {
  const [primeiro = ''] = htmls
  const abertura = /<body\b([^>]*)>/i.exec(primeiro)
  if (!abertura) return primeiro
  const atributos = abertura[1]!
  const corpo = /\bclass="/.test(atributos)
    ? `<body${atributos.replace(/\bclass="/, 'class="costurado ')}>`
    : `<body class="costurado"${atributos}>`
  const miolos = htmls.map((html, i) => {
    const miolo = CORPO.exec(html)?.[2] ?? ''
    return i === htmls.length - 1 ? miolo : miolo.replace(SCRIPTS, '')
  })
  return `${primeiro.slice(0, abertura.index)}${corpo}${miolos.join('')}</body></html>`
}
