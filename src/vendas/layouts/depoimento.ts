/*
 * Renders a testimonial slide as an HTML string, with CSS scoped to this layout's own class. The
 * length of the quote picks a size class from ct-t0 to ct-t4, and the stylesheet turns that class
 * into a font size. The variant then decides the structure: a card with a small avatar, a text
 * column beside a large photo, or the text column alone. The author block and the quote are built
 * once and shared by these branches, so a change to either shows in each variant.
 */
import { degrauDoComprimento } from '../apresentacao/medidas'
import type { LayoutDeSlide } from '../apresentacao/tipos'

/**
 * These prefixes add classes step by step, so the photo rules outrank the general ones and the
 * portrait rules outrank the photo rules by specificity, whatever their order in the stylesheet.
 */
const l = '.tk-l-depoimento'
const escuro = `${l}.tk-escuro`
const comFoto = `${l}.tk-v-fotoGrande`
const emPe = `${comFoto}.tk-f-a4Retrato`

/**
 * The rules with .ct-foto~.ct-col indent the text only when a photo element stands before the
 * column; without one, the text keeps the full width. In portrait the photo becomes a band across
 * the top, and the 600px top padding replaces the 38% left indent.
 */
const css = `
${l} .tk-rotulo{margin-bottom:18px}
${l} .ct-col{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .ct-aspas{font-family:Georgia,serif;font-size:150px;line-height:1;height:84px;color:var(--prim)}
${escuro} .ct-aspas{color:var(--prim-escuro)}
${l} .ct-texto{font-family:var(--f-tit);font-weight:500;line-height:1.3;letter-spacing:-.01em;max-width:1280px}
${l} .ct-t0 .ct-texto{font-size:54px}
${l} .ct-t1 .ct-texto{font-size:43px}
${l} .ct-t2 .ct-texto{font-size:34px}
${l} .ct-t3 .ct-texto{font-size:28px}
${l} .ct-t4 .ct-texto{font-size:22px;line-height:1.4}
${l} .ct-quem{display:flex;align-items:center;gap:24px;margin-top:38px}
${l} .ct-nome{font-weight:700;font-size:26px;line-height:1.3}
${l} .ct-cargo{font-size:21px;line-height:1.4;color:var(--texto2)}
${escuro} .ct-cargo{color:rgba(255,255,255,.76)}
${l} .ct-avatar{flex-shrink:0;width:92px;height:92px;border-radius:50%}
${l} .ct-avatar .tk-dica{font-size:13px}
${comFoto} .ct-foto{position:absolute;top:0;left:0;bottom:0;width:38%;border-radius:0}
${comFoto} .ct-foto~.ct-col{padding-left:calc(38% + 38px)}
${comFoto}:not(.tk-f-a4Retrato):has(.ct-foto) .tk-rodape{left:calc(38% + 64px)}
${comFoto} .ct-t0 .ct-texto{font-size:46px}
${comFoto} .ct-t1 .ct-texto{font-size:37px}
${comFoto} .ct-t2 .ct-texto{font-size:30px}
${comFoto} .ct-t3 .ct-texto{font-size:25px}
${comFoto} .ct-t4 .ct-texto{font-size:19px}
${emPe} .ct-foto{right:0;bottom:auto;width:100%;height:42%}
${emPe} .ct-foto~.ct-col{padding:600px 0 0}
${l} .ct-rot{margin-bottom:4px}
${l} .ct-cartao{margin:auto 0;padding:52px 64px;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .ct-cartao{background:rgba(255,255,255,.08);border-color:rgba(255,255,255,.16)}
${l} .ct-cartao.ct-t0 .ct-texto{font-size:46px}`

export const depoimento: LayoutDeSlide = {
  id: 'depoimento',
  nome: 'Depoimento',
  grupo: 'Conteúdo',
  descricao: 'O que um cliente disse, com o nome e o cargo de quem disse.',
  variantes: [
    { id: 'aspas', nome: 'Só o texto' },
    { id: 'fotoGrande', nome: 'Com foto grande' },
    { id: 'cartao', nome: 'Em cartão' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'texto', rotulo: 'O que a pessoa disse', tipo: 'texto' },
    { chave: 'nome', rotulo: 'Nome', tipo: 'texto', curto: true },
    { chave: 'cargo', rotulo: 'Cargo e empresa', tipo: 'texto', curto: true },
    { chave: 'foto', rotulo: 'Foto', tipo: 'imagem' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Quem já trabalha conosco' },
    texto: {
      t: 'texto',
      v: 'Na primeira falta do vigilante da noite, o substituto chegou em 50 minutos. Eu só soube pelo relatório.',
    },
    nome: { t: 'texto', v: 'Sílvia Marques' },
    cargo: { t: 'texto', v: 'Síndica do Residencial Mirante' },
  }),
  css,
  render({ slide: { variante }, txt, puro, img }) {
    // Four limits separate the five classes ct-t0 to ct-t4. The sample quote has 103 characters,
    // under the first limit of 110, so it takes ct-t0: 54px in the plain variant, 46px in the card
    // or with the large photo.
    const tamanho = `ct-t${degrauDoComprimento(puro('texto'), [110, 200, 320, 480])}`
    const autor = `<div class="ct-quem-txt">${txt('nome', 'ct-nome')}${txt('cargo', 'ct-cargo')}</div>`
    const citacao = `<div class="ct-aspas" aria-hidden="true">“</div>${txt('texto', 'ct-texto', 'blockquote')}`
    const rotulo = txt('rotulo', 'tk-rotulo')
    if (variante === 'cartao') {
      const quem = `<div class="ct-quem">${img('foto', 'ct-avatar')}${autor}</div>`
      // The size class sits on the card itself, which is why the stylesheet joins .ct-cartao.ct-t0
      // without a space. An empty label leaves out its wrapper, and with it the 4px margin.
      return `${rotulo && `<div class="ct-rot">${rotulo}</div>`}<div class="ct-cartao ${tamanho}">${citacao}${quem}</div>`
    }
    // The photo has to come before ct-col, because the sibling selector looks only forward. The
    // plain text variant drops the photo even when one is filled in.
    const foto = variante === 'fotoGrande' ? img('foto', 'ct-foto') : ''
    return `${foto}<div class="ct-col ${tamanho}">${rotulo}${citacao}<div class="ct-quem">${autor}</div></div>`
  },
}
