/*
 * Presents the contract supervisor from the proposal, either beside a large photo or in a card,
 * with the duty phone and a short list of points. The name and phone come from the proposal data,
 * while the other texts come from the slide's own slots. Render reads the person first, because
 * the photo fallback, the identity block and the size step depend on the result. The size step
 * becomes an sv-d class on the root, and the CSS derives the type sizes and gaps from it.
 */
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { iniciais } from '@/data/texto/iniciais'
import { degrausPassados } from '../apresentacao/medidas'
import { avisoSemDados, classeDoTitulo, estiloDosDados, extraDoEstiloDoTitulo } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-supervisor'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * Four steps, sv-d0 to sv-d3, set the variables that the later rules read. Order matters for the
 * title: the sv-lado rule that clears its bottom margin is as specific as the margins of steps 2
 * and 3 and wins by coming after them. The initials have no size of their own and take it from
 * sv-foto or sv-avatar.
 */
const css = `${estiloDosDados('supervisor')}
${l} .sv-d0{--nome-px:46px;--frase-px:27px;--item-px:24px;--x-px:19px;--vao:20px}
${l} .sv-d1{--nome-px:38px;--frase-px:23px;--item-px:21px;--x-px:17px;--vao:14px}
${l} .sv-d2{--nome-px:31px;--frase-px:19px;--item-px:18px;--x-px:15px;--vao:9px}
${l} .sv-d3{--nome-px:26px;--frase-px:16px;--item-px:15px;--x-px:13px;--vao:6px}
${l} .sv-d2 .tk-tit{font-size:40px;margin-bottom:16px}
${l} .sv-d3 .tk-tit{font-size:30px;margin-bottom:12px}
${l} .tk-rotulo{margin-bottom:14px}
${l} .sv-nome{font-family:var(--f-tit);font-weight:700;font-size:var(--nome-px);line-height:1.15}
${l} .sv-papel{font-size:var(--frase-px);line-height:1.35;color:var(--texto2)}
${escuro} .sv-papel{color:rgba(255,255,255,.78)}
${l} .sv-tel{display:flex;align-items:center;gap:16px;font-weight:700;font-size:calc(var(--nome-px)*.76);line-height:1.2;font-variant-numeric:tabular-nums}
${l} .sv-tel .tk-ico{width:calc(var(--nome-px)*.9);height:calc(var(--nome-px)*.9)}
${l} .sv-tel small{display:block;font-weight:500;font-size:16px;color:var(--texto2)}
${escuro} .sv-tel small{color:rgba(255,255,255,.74)}
${l} .sv-frase{font-size:var(--frase-px);line-height:1.5;color:var(--texto2)}
${escuro} .sv-frase{color:rgba(255,255,255,.82)}
${l} .sv-itens{display:grid;gap:var(--vao)}
${l} .sv-item{display:flex;gap:16px;min-width:0;font-weight:600;font-size:var(--item-px);line-height:1.35}
${l} .sv-item .tk-ico{width:calc(var(--item-px)*1.3);height:calc(var(--item-px)*1.3)}
${l} .sv-item small{display:block;font-weight:400;font-size:var(--x-px);line-height:1.4;color:var(--texto2)}
${escuro} .sv-item small{color:rgba(255,255,255,.76)}
${l} .sv-ini{display:flex;align-items:center;justify-content:center;background:var(--prim-claro);color:var(--prim);font-family:var(--f-tit);font-weight:700;border-radius:var(--raio)}
${escuro} .sv-ini{background:rgba(255,255,255,.12);color:var(--prim-escuro)}
${l} .sv-ini .tk-ico{width:46%;height:46%}
${l} .sv-grade{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,36fr) minmax(0,64fr);gap:72px;align-items:center}
${l} .sv-foto{align-self:stretch;min-height:0;font-size:150px}
${l} .sv-lado{min-width:0;display:flex;flex-direction:column;gap:calc(var(--vao)*1.2)}
${l} .sv-lado .tk-tit{margin-bottom:0}
${l} .sv-id{display:flex;flex-wrap:wrap;gap:14px 48px;align-items:center;padding:calc(var(--vao)*1.1) 0;border:solid var(--borda);border-width:1px 0}
${escuro} .sv-id{border-color:rgba(255,255,255,.18)}
${l} .sv-corpo{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,42fr) minmax(0,58fr);gap:72px;align-items:center}
${l} .sv-cartao{display:flex;flex-direction:column;align-items:flex-start;gap:22px;padding:44px;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .sv-cartao{background:rgba(255,255,255,.08);border-color:rgba(255,255,255,.16)}
${l} .sv-avatar{width:150px;height:150px;border-radius:50%;font-size:54px}
${l} .sv-dir{min-width:0;display:flex;flex-direction:column;gap:calc(var(--vao)*1.6)}
${l} .dc-vazio{flex:none;padding:24px;font-size:20px}
${l}${emPe} .sv-grade{grid-template-columns:minmax(0,1fr);grid-template-rows:minmax(0,38fr) minmax(0,62fr);gap:48px}
${l}${emPe} .sv-corpo{grid-template-columns:minmax(0,1fr);align-content:center;gap:48px}`

/**
 * The name is trimmed and not empty. The phone is an empty string when the proposal has none.
 */
interface Supervisor {
  nome: string
  telefone: string
}

/**
 * Reads the person defensively, so a missing proposal and a missing supervisor end the same way,
 * as null.
 */
function supervisorDaProposta({ dados }: Pick<ContextoDoSlide, 'dados'>): Supervisor | null {
  const { nome, telefone } = dados?.d.supervisor ?? {}
  // A name made of spaces counts as no supervisor, and then the phone is dropped too, since a
  // number without a person has nowhere to go on the slide.
  if (typeof nome !== 'string' || !nome.trim()) return null
  return { nome: nome.trim(), telefone: typeof telefone === 'string' ? telefone.trim() : '' }
}

function fotoDoSupervisor(
  { temImg, modo, img, icone }: ContextoDoSlide,
  supervisor: Supervisor | null,
  classes: string,
): string {
  // The editor gets the image slot even when empty, so that a photo can be placed there.
  if (temImg('imagem') || modo === 'editor') return img('imagem', classes)
  const letras = escaparHtml(iniciais(supervisor?.nome))
  // Without a photo the initials stand in for it, and the user icon takes over when there are no
  // letters to show.
  return `<div class="${classes} sv-ini">${letras || icone('user', '', 1.5)}</div>`
}

/**
 * Weighs the text in characters to choose a size step from 0 to 3. The empty default for nome
 * covers a proposal without a supervisor.
 */
function degrauDoSupervisor(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], nome = ''): number {
  const { slide, puro, aperto, formato } = contexto
  // The 30 added per item makes many short points weigh more than their letters alone: three
  // points of 50 characters count as 240, not 150.
  const dosItens = itens.reduce((soma, { titulo, texto }) => soma + titulo.length + texto.length + 30, 0)
  const peso =
    puro('titulo').length + puro('frase').length + dosItens + nome.length + 3 * extraDoEstiloDoTitulo(contexto)
  // The card variant tolerates more text before shrinking. A weight of 400 passes the first limit
  // with the photo but not in the card. Formats other than tela reduce the weight by a fifth
  // before the comparison.
  const limites = slide.variante === 'cartao' ? [420, 640, 900] : [360, 560, 760]
  return degrausPassados(peso * aperto * (formato === 'tela' ? 1 : 0.8), limites)
}

function pontos({ modo, icone, listaMarcada }: ContextoDoSlide, itens: readonly ItemDaLista[]): string {
  // On paper an empty list leaves nothing behind, not even its container. In the editor the marked
  // container stays, so that points can be added.
  if (!itens.length && modo === 'papel') return ''
  // As the fallback is a default value, it covers a point with no icone but not one whose icone is
  // an empty string.
  const html = itens.map(({ icone: id = 'circle-check', titulo, texto }) => {
    const detalhe = texto && `<small>${textoEmHtml(texto)}</small>`
    return `<div class="sv-item">${icone(id)}<div>${textoEmHtml(titulo)}${detalhe}</div></div>`
  })
  return listaMarcada('itens', html.join(''), 'sv-itens')
}

export const supervisor: LayoutDeSlide = {
  id: 'supervisor',
  nome: 'Supervisor do contrato',
  grupo: 'Dados da proposta',
  descricao: 'Quem responde pelo contrato, com o telefone de plantão.',
  variantes: [
    { id: 'foto', nome: 'Com foto' },
    { id: 'cartao', nome: 'Em cartão' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'papel', rotulo: 'O que ele faz', tipo: 'texto', curto: true },
    { chave: 'frase', rotulo: 'Explicação', tipo: 'texto' },
    { chave: 'itens', rotulo: 'Pontos', tipo: 'lista', max: 5 },
    { chave: 'imagem', rotulo: 'Foto', tipo: 'imagem' },
  ],
  // The samples leave out frase and imagem. The mark in double braces is plain text here; nothing
  // in this layout replaces it.
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Quem responde' },
    titulo: { t: 'texto', v: 'Um nome e um telefone, não um 0800' },
    papel: { t: 'texto', v: 'Supervisor do contrato' },
    itens: {
      t: 'lista',
      itens: [
        { icone: 'map-pin', titulo: 'Visita os postos toda semana', texto: 'De dia e de madrugada.' },
        { icone: 'users', titulo: 'Escolhe quem entra na equipe', texto: 'E apresenta cada pessoa a vocês.' },
        { icone: 'file-text', titulo: 'Leva o relatório do mês', texto: 'Até o dia {{dia.relatorio}}.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, txt, puro, icone } = contexto
    const { variante } = slide
    const quem = supervisorDaProposta(contexto)
    // Five is the max declared for the slot. The same cut list feeds both the drawing and the size
    // step, so dropped points do not shrink the type.
    const itens = contexto.lista('itens').slice(0, 5)
    const titulo = puro('titulo')
    // With the photo the title shares the slide with the image and has a narrower column, so it
    // gets its own limits; in the card variant it runs across the full width.
    const classe = variante === 'cartao' ? classeDoTitulo(titulo) : classeDoTitulo(titulo, 44, 80)
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    const frase = txt('frase', 'sv-frase')
    // The papel text is drawn under the name, so it disappears along with the name when the notice
    // takes this place.
    const identidade = quem
      ? `<div><div class="sv-nome">${escaparHtml(quem.nome)}</div>${txt('papel', 'sv-papel')}</div>`
      : avisoSemDados('O supervisor da proposta entra aqui: nome e telefone de plantão.')
    // An empty phone removes the whole row, icon and label included.
    const plantao = quem?.telefone
      ? `<div class="sv-tel">${icone('phone-call')}<div><small>Plantão</small>${escaparHtml(quem.telefone)}</div></div>`
      : ''
    const lista = pontos(contexto, itens)
    const degrau = degrauDoSupervisor(contexto, itens, quem?.nome)
    // The step class has to sit on the root, above the parts that read its variables.
    const raiz = (dentro: string) => `<div class="dc-raiz ${classe} sv-d${degrau}">${dentro}</div>`
    if (variante === 'cartao')
      return raiz(
        `${cabecalho}<div class="sv-corpo"><div class="sv-cartao">${fotoDoSupervisor(contexto, quem, 'sv-avatar')}${identidade}${plantao}</div><div class="sv-dir">${frase}${lista}</div></div>`,
      )
    // The photo variant is also the fallback for any id other than cartao. Its title goes inside
    // the right column, unlike the card, where it stands above both columns.
    return raiz(
      `<div class="sv-grade">${fotoDoSupervisor(contexto, quem, 'sv-foto')}<div class="sv-lado">${cabecalho}<div class="sv-id">${identidade}${plantao}</div>${frase}${lista}</div></div>`,
    )
  },
}
