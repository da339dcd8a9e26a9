/*
 * Draws the slide about the papers that reach the client with the monthly invoice, in three
 * arrangements: beside a shield, in two columns, or framed as a certificate. The render step
 * builds the HTML fragments first and then joins them in the order the variant asks for. The
 * amount of text decides a size step, which goes on the root as a pr-d class; the CSS turns that
 * class into font and gap variables that the other rules read. The number of document columns
 * depends on the variant, the item count and the page orientation.
 */
import { textoEmHtml } from '@/data/papel/html'
import { degrausPassados } from '../apresentacao/medidas'
import { classeDoTitulo, estiloDosDados } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { colunasIguais } from './grade'

/**
 * Prefix of the rules below. The dark and portrait selectors are joined to it without a space, so
 * they match classes on the same element, while a space before a pr- class means a descendant.
 */
const l = '.tk-l-protecao'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * The pr-d0 to pr-d2 rules set four size variables that later rules read through var(), so a new
 * step needs its own rule here. The tk-v-escudo versions have one more class in the selector and
 * win over the general ones; there is none for step 2, so escudo takes the general 17px text
 * there. The portrait rules at the end win in the same way and stack the parts in one column.
 */
const css = `${estiloDosDados('protecao')}
${l} .pr-d0{--texto-px:27px;--doc-px:24px;--x-px:19px;--vao:22px}
${l} .pr-d1{--texto-px:22px;--doc-px:20px;--x-px:16px;--vao:15px}
${l} .pr-d2{--texto-px:17px;--doc-px:16px;--x-px:13.5px;--vao:9px}
${l}.tk-v-escudo .pr-d0{--texto-px:25px;--doc-px:20px;--x-px:16px;--vao:16px}
${l}.tk-v-escudo .pr-d1{--texto-px:21px;--doc-px:18px;--x-px:14.5px;--vao:11px}
${l} .pr-d2 .tk-tit{margin-bottom:14px}
${l} .tk-rotulo{margin-bottom:14px}
${l} .pr-leg{font-size:25px;line-height:1.4;color:var(--texto2);margin:-14px 0 24px}
${escuro} .pr-leg{color:rgba(255,255,255,.78)}
${l} .pr-texto{font-size:var(--texto-px);line-height:1.5}
${l} .pr-selo{display:flex;align-items:center;gap:14px;font-weight:600;font-size:calc(var(--texto-px)*.86);line-height:1.35}
${l} .pr-selo .tk-ico{width:34px;height:34px}
${l} .pr-docs{display:grid;gap:var(--vao)}
${l} .pr-doc{display:flex;gap:16px;min-width:0}
${l} .pr-doc .tk-ico{width:calc(var(--doc-px)*1.35);height:calc(var(--doc-px)*1.35)}
${l} .pr-doc>div{min-width:0}
${l} .pr-doc-t{font-weight:600;font-size:var(--doc-px);line-height:1.3}
${l} .pr-doc-x{font-size:var(--x-px);line-height:1.4;color:var(--texto2)}
${escuro} .pr-doc-x{color:rgba(255,255,255,.76)}
${l} .pr-grade{flex:1;min-height:0;display:grid;grid-template-columns:300px minmax(0,1fr);gap:72px;align-items:center}
${l} .pr-escudo{display:flex;flex-direction:column;align-items:center;gap:28px;text-align:center}
${l} .pr-escudo-circ{display:flex;align-items:center;justify-content:center;width:270px;height:270px;border-radius:50%;background:var(--prim-claro)}
${escuro} .pr-escudo-circ{background:rgba(255,255,255,.1)}
${l} .pr-escudo-circ .tk-ico{width:140px;height:140px}
${l} .pr-dir{min-width:0;display:flex;flex-direction:column}
${l} .pr-dir .pr-docs{margin-top:calc(var(--vao)*1.6)}
${l} .pr-dir .pr-doc,${l} .pr-cert-in .pr-doc{flex-direction:column;gap:10px}
${l} .pr-corpo{flex:1;min-height:0;display:grid;grid-template-columns:repeat(2,minmax(0,1fr));gap:80px;align-items:center}
${l} .pr-esq{display:flex;flex-direction:column;gap:34px}
${l} .pr-cab{font-size:18px;font-weight:600;letter-spacing:.08em;text-transform:uppercase;color:var(--texto2);margin-bottom:24px}
${escuro} .pr-cab{color:rgba(255,255,255,.74)}
${l} .pr-cert{flex:1;min-height:0;display:grid;grid-template-columns:240px minmax(0,1fr);gap:56px;align-items:center;padding:36px 56px;border:3px double var(--prim);border-radius:var(--raio)}
${escuro} .pr-cert{border-color:var(--prim-escuro)}
${l} .pr-medalha{display:flex;flex-direction:column;align-items:center;gap:18px;text-align:center;font-weight:600;font-size:19px;line-height:1.35}
${l} .pr-medalha .tk-ico{width:130px;height:130px}
${l} .pr-cert-in{min-width:0;display:flex;flex-direction:column}
${l} .pr-cert-in .pr-texto{margin-top:calc(var(--vao)*1.6)}
${l}${emPe} :is(.pr-grade,.pr-corpo,.pr-cert){grid-template-columns:minmax(0,1fr);align-content:center;gap:44px}
${l}${emPe} .pr-escudo{flex-direction:row;text-align:left}
${l}${emPe} .pr-escudo-circ{width:180px;height:180px}
${l}${emPe} .pr-escudo-circ .tk-ico{width:96px;height:96px}`

/**
 * Two limits per variant go with the three steps the CSS knows. The escudo variant has no entry
 * and falls back to 640 and 950.
 */
const LIMITES: Readonly<Record<string, readonly number[]>> = { colunas: [700, 1000], garantia: [600, 900] }

/**
 * Estimates in weighted characters how full the slide is and turns that into the suffix of the
 * pr-d class. A higher step means smaller type and tighter gaps.
 */
function degrauDaProtecao(
  { slide, puro, formato, aperto, apertoAltura }: ContextoDoSlide,
  itens: readonly ItemDaLista[],
) {
  const { variante } = slide
  const comTexto = variante === 'colunas' || variante === 'garantia'
  const dosItens = itens.reduce((soma, { titulo, texto }) => soma + titulo.length + (comTexto ? texto.length : 0), 0)
  // In colunas on tela, a text of 150 characters, items adding up to 200, a title of 40 and no
  // caption weigh 150 + 180 + 60 = 390, under the first limit of 700. In another format the same
  // content weighs 312, so it can hold more before the type shrinks.
  const peso =
    (puro('texto').length +
      dosItens * (variante === 'colunas' ? 0.9 : 0.6) +
      puro('titulo').length * 1.5 +
      puro('legenda').length * 2.5) *
    (formato === 'tela' ? 1 : 0.8)
  return degrausPassados(peso * aperto * apertoAltura, LIMITES[variante] ?? [640, 950])
}

/**
 * The result is at least 1 even for an empty list, so the grid style never receives zero columns.
 */
function colunasDosDocumentos(quantos: number, variante: string, retrato: boolean): number {
  if (variante === 'colunas') return 1
  // Six documents give 4 columns with two left for a second row, or 3 columns and two full rows in
  // portrait.
  if (variante !== 'garantia') return Math.max(1, Math.min(quantos, retrato ? 3 : 4))
  if (retrato || quantos <= 1) return 1
  // Keeps a document from standing alone on the last row: four make 2 by 2, while three, five and
  // six use 3 columns.
  return quantos === 2 || quantos === 4 ? 2 : 3
}

export const protecao: LayoutDeSlide = {
  id: 'protecao',
  nome: 'Proteção do contratante',
  grupo: 'Dados da proposta',
  descricao: 'Os documentos que chegam todo mês com a fatura e provam que tudo foi pago.',
  variantes: [
    { id: 'escudo', nome: 'Com escudo' },
    { id: 'colunas', nome: 'Duas colunas' },
    { id: 'garantia', nome: 'Como certificado' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'legenda', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    { chave: 'texto', rotulo: 'Texto', tipo: 'texto' },
    { chave: 'selo', rotulo: 'Selo', tipo: 'texto', curto: true },
    { chave: 'documentos', rotulo: 'Documentos', tipo: 'lista', min: 1, max: 6 },
  ],
  // The sample items name no icon, so render gives them its default, file-check.
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Responsabilidade subsidiária' },
    titulo: { t: 'texto', v: 'Se alguém não fosse pago, vocês saberiam no mesmo mês' },
    texto: {
      t: 'texto',
      v: 'Quem contrata responde pelo que a prestadora deixa de pagar. Por isso a prova chega **junto com a fatura**, e não quando alguém pede.',
    },
    selo: { t: 'texto', v: 'Súmula 331 do TST' },
    documentos: {
      t: 'lista',
      itens: [
        { titulo: 'Folha e comprovantes', texto: 'De cada pessoa que esteve no posto.' },
        { titulo: 'FGTS e INSS', texto: 'As guias pagas do mês.' },
        { titulo: 'Espelhos de ponto', texto: 'Assinados por quem bateu.' },
        { titulo: 'Certidões', texto: 'Federal, trabalhista e do FGTS.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, retrato, modo, txt, puro, icone, listaMarcada } = contexto
    const { variante } = slide
    // Six is also the max declared for the slot. The size step and the column count are both
    // worked out from this cut list, so they agree with what is drawn.
    const itens = contexto.lista('documentos').slice(0, 6)
    const titulo = puro('titulo')
    // In escudo and garantia the title sits in the column beside the shield or medal, narrower
    // than the full width it has in colunas, hence the separate limits.
    const classe = variante === 'colunas' ? classeDoTitulo(titulo) : classeDoTitulo(titulo, 44, 76)
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2') + txt('legenda', 'pr-leg')
    const texto = txt('texto', 'pr-texto')
    // The editor keeps the seal even when blank, so its slot is still there to fill. Elsewhere a
    // seal made of spaces counts as empty and the scale icon goes away with it.
    const temSelo = modo === 'editor' || Boolean(puro('selo').trim())
    const selo = temSelo ? `<div class="pr-selo">${icone('scale')}${txt('selo', '', 'span')}</div>` : ''
    // The default icon applies when icone is undefined; an empty string would pass through
    // unchanged.
    const html = itens.map(({ icone: id = 'file-check', titulo, texto }) => {
      // An empty texto makes this an empty string, so no blank detail line is drawn.
      const detalhe = texto && `<div class="pr-doc-x">${textoEmHtml(texto)}</div>`
      return `<div class="pr-doc">${icone(id)}<div><div class="pr-doc-t">${textoEmHtml(titulo)}</div>${detalhe}</div></div>`
    })
    const colunas = colunasIguais(colunasDosDocumentos(itens.length, variante, retrato))
    const documentos = listaMarcada('documentos', html.join(''), 'pr-docs', colunas)
    const raiz = (dentro: string) =>
      `<div class="dc-raiz ${classe} pr-d${degrauDaProtecao(contexto, itens)}">${dentro}</div>`

    if (variante === 'colunas')
      return raiz(
        `${cabecalho}<div class="pr-corpo"><div class="pr-esq">${texto}${selo}</div><div><div class="pr-cab">Todo mês, junto com a fatura</div>${documentos}</div></div>`,
      )
    if (variante === 'garantia') {
      // The certificate puts the seal text under its own medal and does not use the selo fragment,
      // so the shield icon stays even when the seal is blank.
      const medalha = `<div class="pr-medalha">${icone('shield-check', '', 1.8)}${txt('selo', '', 'span')}</div>`
      return raiz(
        `<div class="pr-cert">${medalha}<div class="pr-cert-in">${cabecalho}${documentos}${texto}</div></div>`,
      )
    }
    const escudo = `<div class="pr-escudo"><div class="pr-escudo-circ">${icone('shield-check', '', 1.4)}</div>${selo}</div>`
    // Reached by escudo and by any variant id not handled above.
    return raiz(`<div class="pr-grade">${escudo}<div class="pr-dir">${cabecalho}${texto}${documentos}</div></div>`)
  },
}
