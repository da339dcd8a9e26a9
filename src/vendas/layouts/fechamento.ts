/*
 * Builds the closing slide: a text column with title, text and next step, beside up to four
 * contacts and the ways to reach them. render reads the fields through the context and turns text
 * lengths into class names, which the css string maps to font sizes and spacing. Each contact goes
 * through contato, which splits its marca into meios and gives each one an icon. The variant
 * decides how these pieces are wrapped. Class names written in the markup have to stay in step
 * with the selectors.
 */
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { degrauDoComprimento } from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { tintaDaMarca } from './tintaDaMarca'

const l = '.tk-l-fechamento'
const escuro = `${l}.tk-escuro`
const emPe = `${l}.tk-f-a4Retrato`
const dividido = `${l}.tk-v-dividido`

/**
 * Order matters where selectors weigh the same. The fc-sobre-marca rules must follow the tk-escuro
 * ones to win on a slide that has both, and the a4Retrato rules come last so that their single
 * column and 72px gap beat the grids of dividido and simples. In portrait the dividido panel moves
 * from the right side to the bottom 44%, and the 56fr/44fr rows line up with it.
 */
const css = `
${l} .fc-corpo{position:relative;flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,58fr) minmax(0,42fr);gap:80px;align-items:center}
${l} .fc-texto-col{min-width:0;display:flex;flex-direction:column;align-items:flex-start;gap:24px}
${l} .fc-tit{font-size:76px;line-height:1.06;letter-spacing:-.02em;overflow-wrap:anywhere}
${l} .fc-t1 .fc-tit{font-size:60px}
${l} .fc-t2 .fc-tit{font-size:46px}
${l} .fc-texto{font-size:28px;line-height:1.45;color:var(--texto2)}
${l} .fc-x1 .fc-texto{font-size:23px}
${l} .fc-x2 .fc-texto{font-size:18px}
${escuro} .fc-texto{color:rgba(255,255,255,.82)}
${l} .fc-chamada{display:inline-flex;align-items:center;gap:14px;margin-top:12px;padding:18px 30px;border-radius:var(--raio);background:var(--prim);color:var(--sobre-prim);font-weight:700;font-size:26px;line-height:1.3}
${l} .fc-chamada .tk-ico{width:28px;height:28px;color:inherit}
${escuro} .fc-chamada{background:#fff;color:var(--escuro)}
${l} .fc-lado{min-width:0}
${l} .fc-lado-rot{font-size:18px;font-weight:600;letter-spacing:.08em;text-transform:uppercase;margin-bottom:22px;color:var(--texto2)}
${escuro} .fc-lado-rot{color:rgba(255,255,255,.76)}
${l} .fc-contatos{display:grid;gap:26px}
${l} .fc-contato{display:flex;gap:20px;align-items:center;min-width:0}
${l} .fc-foto{flex-shrink:0;width:84px;height:84px;border-radius:50%}
${l} .fc-ctxt{min-width:0}
${l} .fc-nome{font-family:var(--f-tit);font-weight:700;font-size:28px;line-height:1.25}
${l} .fc-cargo{font-size:20px;line-height:1.35;color:var(--texto2)}
${escuro} .fc-cargo{color:rgba(255,255,255,.76)}
${l} .fc-meios{display:flex;flex-wrap:wrap;gap:6px 22px;margin-top:8px}
${l} .fc-meio{display:inline-flex;align-items:center;gap:9px;font-size:21px;overflow-wrap:anywhere}
${l} .fc-mico{width:21px;height:21px}
${l} .fc-denso .fc-contatos{gap:16px}
${l} .fc-denso .fc-nome{font-size:23px}
${l} .fc-denso .fc-cargo{font-size:17px}
${l} .fc-denso .fc-meio{font-size:18px}
${l} .fc-denso .fc-foto{width:64px;height:64px}
${l} .fc-tinta{position:absolute;inset:0;background:var(--prim)}
${l}:has(.fc-tinta) .tk-rodape{color:var(--sobre-prim);opacity:.7}
${l} .fc-sobre-marca{color:var(--sobre-prim)}
${l} .fc-sobre-marca :is(.tk-rotulo,.fc-texto,.fc-lado-rot,.fc-cargo,.fc-mico){color:inherit;opacity:.84}
${l} .fc-sobre-marca .fc-chamada{background:var(--sobre-prim);color:var(--prim)}
${dividido} .fc-painel{position:absolute;top:0;right:0;bottom:0;width:42%;background:var(--sup);border-left:1px solid var(--borda)}
${dividido}.tk-escuro .fc-painel{background:rgba(255,255,255,.08);border-color:rgba(255,255,255,.14)}
${dividido} .fc-corpo{grid-template-columns:minmax(0,60fr) minmax(0,40fr);gap:120px}
${l}.tk-v-simples .fc-corpo{grid-template-columns:minmax(0,1fr);align-content:center;gap:56px}
${l}.tk-v-simples .fc-contatos{grid-template-columns:repeat(2,minmax(0,1fr))}
${l}.tk-v-simples .fc-n1{grid-template-columns:minmax(0,1fr)}
${emPe} .fc-corpo{grid-template-columns:minmax(0,1fr);align-content:center;gap:72px}
${emPe}.tk-v-dividido .fc-painel{left:0;top:auto;width:100%;height:44%;border-left:0;border-top:1px solid var(--borda)}
${emPe}.tk-v-dividido .fc-corpo{grid-template-rows:minmax(0,56fr) minmax(0,44fr);align-content:stretch;gap:0}`

/** "(21) 99999-0000 · ana@exemplo.com" → até três. */
export const meiosDoContato = (marca: string): string[] =>
  marca
    .split(/\s*[·|;\n]\s*/)
    .map(meio => meio.trim())
    .filter(Boolean)
    .slice(0, 3)

/**
 * The tests run in order and the first hit wins. The @ comes before the digit count, so an e-mail
 * with eight digits in its name still gets the mail icon.
 */
export function iconeDoMeio(meio: string): string {
  if (meio.includes('@')) return 'mail'
  // Everything but digits is dropped before counting: "(21) 99999-0000" leaves 11 and is a phone,
  // while "ramal 204" leaves 3 and falls through.
  if (meio.replace(/\D/g, '').length >= 8) return 'phone'
  return /^(?:https?:\/\/|www\.)|\.[a-z]{2,}(?:$|\/)/i.test(meio) ? 'globe' : 'message-circle'
}

function contato({ imgDoItem, icone }: ContextoDoSlide, { titulo, texto, marca = '', img }: ItemDaLista): string {
  const meios = meiosDoContato(marca).map(
    meio => `<span class="fc-meio">${icone(iconeDoMeio(meio), 'fc-mico')}${escaparHtml(meio)}</span>`,
  )
  // An empty texto yields the empty string itself, so no blank fc-cargo line takes up height.
  const cargo = texto && `<div class="fc-cargo">${textoEmHtml(texto)}</div>`
  const comoFalar = meios.length ? `<div class="fc-meios">${meios.join('')}</div>` : ''
  return `<div class="fc-contato">${imgDoItem(img, 'fc-foto')}<div class="fc-ctxt"><div class="fc-nome">${textoEmHtml(titulo)}</div>${cargo}${comoFalar}</div></div>`
}

export const fechamento: LayoutDeSlide = {
  id: 'fechamento',
  nome: 'Fechamento',
  grupo: 'Abertura',
  descricao: 'O último slide: o próximo passo e com quem falar.',
  variantes: [
    { id: 'marca', nome: 'Na cor da empresa' },
    { id: 'dividido', nome: 'Dividido' },
    { id: 'simples', nome: 'Simples' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'texto', rotulo: 'Texto', tipo: 'texto' },
    { chave: 'chamada', rotulo: 'O próximo passo', tipo: 'texto', curto: true },
    { chave: 'rotuloContatos', rotulo: 'Título dos contatos', tipo: 'texto', curto: true },
    {
      chave: 'contatos',
      rotulo: 'Contatos',
      tipo: 'lista',
      max: 4,
      dica: 'Título = o nome; texto = o cargo; marca = telefone, e-mail ou site, separados por "·".',
    },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Próximo passo' },
    titulo: { t: 'texto', v: 'Podemos começar em {{dias.implantacao}} dias' },
    texto: { t: 'texto', v: 'Os valores desta proposta valem até **{{validade.data}}**.' },
    chamada: { t: 'texto', v: 'Responda a esta proposta para marcar a vistoria' },
    rotuloContatos: { t: 'texto', v: 'Fale com quem responde' },
    contatos: {
      t: 'lista',
      itens: [
        { titulo: '{{supervisor}}', texto: 'Supervisor do contrato', marca: '{{telefone}}' },
        { titulo: '{{assinante}}', texto: '{{assinante.cargo}}' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, modo, txt, puro, lista, listaMarcada, icone } = contexto
    const { variante } = slide
    // The cut at four repeats the max of the contatos field, so a longer stored list still fits
    // the layout; change both together.
    const contatos = lista('contatos').slice(0, 4)
    // Estimates the room the contacts take: 30 for each one plus the characters of its three
    // texts. Four contacts with 70 characters each give 4 × 100 = 400, above the 380 at which
    // corpo adds fc-denso; with 60 each they give 360 and keep the normal sizes.
    const peso = contatos.reduce(
      (soma, { titulo, texto, marca = '' }) => soma + 30 + titulo.length + texto.length + marca.length,
      0,
    )
    const chamada = txt('chamada', '', 'span')
    const proximoPasso = chamada && `<div class="fc-chamada">${chamada}${icone('arrow-right', '', 2.4)}</div>`
    // Step 0 has no rule of its own in the css and keeps the base size; steps 1 and 2 shrink the
    // title to 60px and 46px, and the text to 23px and 18px.
    const degraus = `fc-t${degrauDoComprimento(puro('titulo'), [30, 60])} fc-x${degrauDoComprimento(puro('texto'), [200, 330])}`
    const texto = `<div class="fc-texto-col ${degraus}">${txt('rotulo', 'tk-rotulo')}${txt('titulo', 'fc-tit', 'h2')}${txt('texto', 'fc-texto')}${proximoPasso}</div>`
    // The count goes into the class because simples sets contacts in two columns and fc-n1 brings
    // a lone one back to full width. An empty list also counts as 1.
    const pessoas = listaMarcada(
      'contatos',
      contatos.map(item => contato(contexto, item)).join(''),
      `fc-contatos fc-n${Math.max(1, contatos.length)}`,
    )
    // Without contacts the heading would stand over nothing, so it is left out, except in the
    // editor, where the field must stay reachable.
    const rotuloDosContatos = contatos.length || modo === 'editor' ? txt('rotuloContatos', 'fc-lado-rot') : ''
    const lado = `<div class="fc-lado">${rotuloDosContatos}${pessoas}</div>`
    const corpo = (dentro: string, classe = '') =>
      `<div class="fc-corpo${peso > 380 ? ' fc-denso' : ''}${classe && ` ${classe}`}">${dentro}</div>`

    if (variante === 'simples') return corpo(texto + pessoas)
    // The panel is absolutely positioned and comes before the body, which is itself positioned, so
    // the body paints over it.
    if (variante === 'dividido') return `<div class="fc-painel"></div>${corpo(texto + lado)}`
    const tinta = tintaDaMarca(contexto, 'marca', 'fc')
    return tinta.html + corpo(texto + lado, tinta.classe)
  },
}
