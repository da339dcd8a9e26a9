/*
 * Joins payslips of different models and companies into one printable page. Items are first cut
 * into consecutive stretches that share model and company, and each stretch is rendered as a full
 * page of its own. From that page only the style and the body are kept: the style is confined to a
 * class, the body is wrapped in it. Printing order is the order of the items received, so sorting
 * has to happen before.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import { comPontos } from '@/data/texto/basico'
import type { DocumentoDePagamento } from '../documento'
import { escoparCss } from './escoparCss'
import { EM_PAISAGEM, modeloDeContracheque } from './modelos'
import { type ModeloEmUso, modeloParaAsVias, renderizarNoModelo } from './modelosDaEmpresa'

export interface ItemDoRolo {
  modelo: ModeloEmUso
  doc: DocumentoDePagamento
}

interface Trecho {
  /**
   * Identifies the style, not the stretch: the same key may return later in the roll and then
   * shares its class.
   */
  chave: string
  modelo: ModeloEmUso
  docs: DocumentoDePagamento[]
}

function emTrechos(itens: readonly ItemDoRolo[], vias: 1 | 2): Trecho[] {
  const trechos: Trecho[] = []
  for (const item of itens) {
    // Applied before the key is built, because asking for two copies can change the model's id.
    const modelo = modeloParaAsVias(item.modelo, vias)
    // Everything the generated CSS depends on must be in here, since only the first stretch of a
    // key contributes its style. The colour is included because the renderer takes it from the
    // first document.
    const chave = [modelo.id, item.doc.empresa.cor, item.doc.empresa.id].join('|')
    const ultimo = trechos.at(-1)
    // Only the last stretch is compared. Looking further back would gather a company's slips
    // together and break the requested order.
    if (ultimo?.chave === chave) ultimo.docs.push(item.doc)
    else trechos.push({ chave, modelo, docs: [item.doc] })
  }
  return trechos
}

/**
 * Takes the text between the first opening and the last closing tag. The 2 stands for the angle
 * brackets: with an opening body tag at 0 the content starts at 0 + 4 + 2 = 6. The opening tag
 * must have no attributes, as renderizarContracheques writes it.
 */
const entre = (pagina: string, marca: string): string =>
  pagina.slice(pagina.indexOf(`<${marca}>`) + marca.length + 2, pagina.lastIndexOf(`</${marca}>`))

/**
 * Asks the base, since a company model's own id is not in the catalogue.
 */
const emPaisagem = ({ modelo }: Trecho) => modeloDeContracheque(modelo.base)?.formato === EM_PAISAGEM

// Na tela a folha tem 10 mm de respiro de cada lado: com eles, são os 210 do A4.
const ANTES_DOS_GRUPOS = `body{margin:0}
.rolo-barra{position:sticky;top:0;z-index:1;display:flex;flex-wrap:wrap;align-items:center;gap:4px 12px;padding:10px 16px;background:#0f172a;color:#fff;font:14px system-ui,sans-serif}
.rolo-barra button{margin-left:auto;padding:8px 14px;border:0;border-radius:6px;background:#fff;color:#0f172a;font:inherit;font-weight:600;cursor:pointer}
@media screen{body{background:#eef2f7}.rolo-trecho .folha{max-width:190mm;background:#fff}}
@media print{.rolo-barra{display:none}}`

// Dentro do grupo, quem quebra é o estilo do modelo. O Firefox obedece a cada quebra: duas no mesmo lugar dão uma folha em branco.
const ENTRE_GRUPOS = '.rolo-trecho~.rolo-trecho{break-before:page}'

/** Uma página só com contracheques de modelos, cores e empresas diferentes, sem que um estilo mexa no outro. */
export function montarRoloDeImpressao(
  itens: readonly ItemDoRolo[],
  { titulo = 'Contracheques', detalhe = '', vias = 1 }: { titulo?: string; detalhe?: string; vias?: 1 | 2 } = {},
) {
  const trechos = emTrechos(itens, vias)
  const classes = new Map<string, string>()
  const dosGrupos: string[] = []
  const corpos = trechos.map(trecho => {
    // Rendered for every stretch, even when the key is known, because the body is always new.
    const pagina = renderizarNoModelo(trecho.modelo, trecho.docs)
    if (!classes.has(trecho.chave)) {
      const classe = `rolo-g${classes.size + 1}`
      classes.set(trecho.chave, classe)
      dosGrupos.push(escoparCss(entre(pagina, 'style'), `.${classe}`))
      // Sends only this group's sheets to the landscape page, leaving the others in portrait.
      if (emPaisagem(trecho)) dosGrupos.push(`.${classe} .folha{page:deitada}`)
    }
    return `<div class="rolo-trecho ${classes.get(trecho.chave)}">${entre(pagina, 'body')}</div>`
  })
  // The named page is declared once, however many landscape stretches there are.
  const deitada = trechos.some(emPaisagem) ? ['@page deitada{size:A4 landscape;margin:8mm}'] : []
  const estilo = ['@page{size:A4;margin:8mm}', ...deitada, ANTES_DOS_GRUPOS, ...dosGrupos, ENTRE_GRUPOS].join('\n')
  // Counts items, so printing two copies of each does not double the number.
  const resumo = comPontos(quantidadeComNome(itens.length, 'documento', 'documentos'), detalhe)
  // Texts are escaped, but the bodies go in as they are, already being markup. Closing style tags
  // are cut from the CSS so that it cannot end its element early.
  const html = `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"/><meta name="viewport" content="width=device-width,initial-scale=1"/>
<title>${escaparHtml(titulo)}</title>
<style>${estilo.replace(/<\/style/gi, '')}</style></head>
<body><div class="rolo-barra"><b>${escaparHtml(titulo)}</b><span>${escaparHtml(resumo)}</span><button type="button" data-imprimir>Imprimir ou salvar em PDF</button></div>${corpos.join('')}</body></html>`
  return { html, documentos: itens.length, trechos: trechos.length }
}
