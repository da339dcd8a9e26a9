/*
 * Turns lots of people, grouped by badge model and company, into one HTML string that prints
 * itself on A4. Models are normalised first, then each person becomes one block of faces or
 * several loose ones, and the blocks are packed into rows and the rows into sheets. Card drawing
 * shares one image registry, whose style rules are read after the cards exist. Title, fonts and
 * styles are put together last, around the sheets.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { regrasDasFontes } from '@/data/fontes/fontesDoEstudio'
import { escaparHtml } from '@/data/papel/html'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { normalizarModelo } from '../modelo/normalizarModelo'
import type { DadosDoCracha, ModeloDeCracha, QuemAutentica } from '../tipos'
import { estiloDosCartoes } from './estiloDosCartoes'
import { fontesDosModelos } from './fontesDosModelos'
import { htmlDoCartaoLido, temOQueImprimir } from './htmlDoCartao'
import { ImagensDoPapel } from './imagensDoPapel'

export interface PessoaDaImpressao {
  funcionario: Funcionario
  /**
   * Null still prints a box, with the words FOTO 3x4 where the picture would be.
   */
  fotoUrl: string | null
  linkVerificacao: string | null
  /**
   * Null leaves the QR element off the printed card altogether.
   */
  qrSvg: string | null
}

export interface LoteDaImpressao {
  modelo: ModeloDeCracha
  empresa: Empresa
  assinaturaDataUrl: string | null
  assinaturasClaras?: DadosDoCracha['assinaturasClaras']
  quemAutentica: QuemAutentica | null
  pessoas: readonly PessoaDaImpressao[]
}

interface Pedido {
  lotes: readonly LoteDaImpressao[]
  /**
   * Its name goes in the title when the lots don't share a single company.
   */
  layout: Pick<IdentidadeVisual, 'nomeExibicao'> | null
  emissaoISO: Dia
}

const MARGEM = 8
/**
 * Printable area in millimetres, 194 by 281. The page margin and the sheet padding in the styles
 * use the same MARGEM, so the packing matches what is printed.
 */
const UTIL = { largura: 210 - 2 * MARGEM, altura: 297 - 2 * MARGEM }
const ENTRE_FACES = 3
const ENTRE_PARES = 6

interface Par {
  html: string
  largura: number
  altura: number
}

/** Fileiras de pares que cabem na largura da folha, e folhas de fileiras que cabem na altura dela. */
export function repartirEmFolhas<P extends Omit<Par, 'html'>>(pares: readonly P[]): P[][][] {
  const fileiras: { pares: P[]; largura: number; altura: number }[] = []
  for (const par of pares) {
    const atual = fileiras.at(-1)
    // The gap counts only between neighbours. Single faces 54 mm wide reach 54, 114 and 174, and a
    // fourth would need 234, past 194, so it opens a new row. A block wider than the sheet still
    // gets a row of its own.
    const largura = atual ? atual.largura + ENTRE_PARES + par.largura : 0
    if (atual && largura <= UTIL.largura) {
      atual.pares.push(par)
      atual.largura = largura
      atual.altura = Math.max(atual.altura, par.altura)
    } else fileiras.push({ pares: [par], largura: par.largura, altura: par.altura })
  }
  const folhas: P[][][] = []
  // Infinity makes the first row fail the height test, so a sheet exists before anything is added
  // to the last one. Rows 54 mm high end at 54, 114, 174 and 234; a fifth would end at 294, past
  // 281, and starts the next sheet.
  let usada = Number.POSITIVE_INFINITY
  for (const { pares: daFileira, altura } of fileiras) {
    const ate = usada + ENTRE_PARES + altura
    if (ate <= UTIL.altura) {
      folhas.at(-1)!.push(daFileira)
      usada = ate
    } else {
      folhas.push([daFileira])
      usada = altura
    }
  }
  return folhas
}

const ESTILO_DO_PAPEL = `
@page{size:210mm 297mm;margin:${MARGEM}mm}
*{box-sizing:border-box;-webkit-print-color-adjust:exact;print-color-adjust:exact}
body{margin:0;font-family:system-ui,-apple-system,"Segoe UI",Roboto,sans-serif;color:#0f172a;background:#eef2f7}
.folha{width:210mm;min-height:297mm;margin:10mm auto;padding:${MARGEM}mm;background:#fff;box-shadow:0 2mm 8mm #0f172a1f;break-after:page}
.folha:last-of-type{break-after:auto}
.fileira{display:flex;gap:${ENTRE_PARES}mm;margin-bottom:${ENTRE_PARES}mm}
.fileira:last-child{margin-bottom:0}
.par{display:flex;gap:${ENTRE_FACES}mm;break-inside:avoid}
@media print{body{background:none}.folha{width:auto;min-height:0;margin:0;padding:0;box-shadow:none}}
`

/** Os crachás de uma impressão, em folhas A4 que se mandam imprimir ao abrir. */
export function documentoDeImpressao({ lotes, layout, emissaoISO }: Pedido): string {
  // Has to be the same instance for the whole document: drawing fills it, and regras() at the end
  // must run after the last card or classes would lack their rule.
  const imagens = new ImagensDoPapel()
  // Normalised once per lot, because htmlDoCartaoLido takes the model as it comes.
  const lidos = lotes.map(lote => ({ ...lote, modelo: normalizarModelo(lote.modelo) }))
  const pares = lidos.flatMap(({ modelo, pessoas, ...daEmpresa }) => {
    const faces = (['frente', 'verso'] as const).filter(face => temOQueImprimir(modelo, face))
    if (!faces.length) return []
    // Two faces of 85.6 mm take 174.2 mm with the gap and stay together. At 100 mm they would take
    // 203, so each face becomes its own block.
    const largura = faces.length * modelo.larguraMm + (faces.length - 1) * ENTRE_FACES
    return pessoas.flatMap(({ funcionario, fotoUrl, qrSvg }): Par[] => {
      const dados: DadosDoCracha = { ...daEmpresa, funcionario, emissaoISO, fotoUrl, qrSvg }
      const cartoes = faces.map(face =>
        htmlDoCartaoLido(modelo, face, {
          modo: 'emissao',
          dados,
          escala: { unidade: 'mm' },
          marcaDeCorte: true,
          imagens,
        }),
      )
      const juntas = { html: cartoes.join(''), largura }
      const soltas = cartoes.map(html => ({ html, largura: modelo.larguraMm }))
      // Lado a lado, as faces de um cartão grande passariam da folha, e o verso sairia cortado.
      return (largura <= UTIL.largura ? [juntas] : soltas).map(par => ({
        html: `<div class="par">${par.html}</div>`,
        largura: par.largura,
        altura: modelo.alturaMm,
      }))
    })
  })
  // Numa lista só, juntada uma vez: os crachás de milhares de pessoas são um texto de dezenas de megabytes.
  const folhas = repartirEmFolhas(pares).flatMap(fileiras => [
    '<div class="folha">',
    ...fileiras.flatMap(fileira => ['<div class="fileira">', ...fileira.map(({ html }) => html), '</div>']),
    '</div>',
  ])
  const empresas = new Set(lidos.map(({ empresa }) => empresa.id))
  // Size 1 guarantees a first lot to read; with no lots or several companies the layout name is
  // used, or an empty one.
  const nome = (empresas.size === 1 ? lidos[0]!.empresa.nome : layout?.nomeExibicao) ?? ''
  const fontes = fontesDosModelos(lidos.map(({ modelo }) => modelo))
  return `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8"><title>Crachás — ${escaparHtml(nome)}</title>
<style>${regrasDasFontes(fontes)}${ESTILO_DO_PAPEL}${estiloDosCartoes}${imagens.regras()}</style></head>
<body>${folhas.join('')}
<script>addEventListener('load', () => Promise.resolve(document.fonts?.ready).then(() => setTimeout(() => window.print(), 450)))</script></body></html>`
}
