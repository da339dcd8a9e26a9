/*
 * Draws a slide with one figure in large type, plus an optional label, caption and explanation.
 * render joins the four fields in order, and the length of the figure picks its size class, so
 * long text gets smaller type instead of being measured.
 */
import type { LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-numeroGrande'
const escuro = `${l}.tk-escuro`
const destaque = `${l}.tk-v-destaque`

/**
 * The ng-n1 and ng-n2 rules must stay after the a4Retrato one. All three have the same
 * specificity, so order alone keeps a long figure at 150px or 96px on the upright sheet instead of
 * jumping back to 200px.
 */
const css = `
${l} .tk-miolo{justify-content:center;gap:18px}
${l} .ng-num{font-size:240px}
${l}.tk-f-a4Retrato .ng-num{font-size:200px}
${l} .ng-num.ng-n1{font-size:150px}
${l} .ng-num.ng-n2{font-size:96px}
${l} .ng-leg{font-family:var(--f-tit);font-weight:700;font-size:44px;line-height:1.15;max-width:1150px}
${l} .ng-texto{font-size:28px;line-height:1.5;max-width:1000px;margin-top:10px;color:var(--texto2)}
${escuro} .ng-texto{color:rgba(255,255,255,.82)}
${l}.tk-v-centro .tk-miolo{align-items:center;text-align:center}
${destaque}.tk-escuro .ng-num{color:#fff}
${destaque}.tk-escuro .tk-rotulo{color:rgba(255,255,255,.8)}`

/** "16 pessoas" não cabe na letra de "24h". */
const classeDoNumero = (numero: string): string =>
  numero.length > 14 ? 'tk-num ng-num ng-n2' : numero.length > 7 ? 'tk-num ng-num ng-n1' : 'tk-num ng-num'

export const numeroGrande: LayoutDeSlide = {
  id: 'numeroGrande',
  nome: 'Número grande',
  grupo: 'Listas e números',
  descricao: 'Um número em destaque e a frase que explica — o slide que ninguém esquece.',
  variantes: [
    { id: 'esquerda', nome: 'Número à esquerda' },
    { id: 'centro', nome: 'Centralizado' },
    { id: 'destaque', nome: 'Em fundo de cor' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'numero', rotulo: 'O número', tipo: 'texto', curto: true, dica: 'Ex.: 98%, 24h, 16 pessoas' },
    { chave: 'legenda', rotulo: 'O que o número significa', tipo: 'texto', curto: true },
    { chave: 'texto', rotulo: 'Explicação', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Cobertura' },
    numero: { t: 'texto', v: '24h' },
    legenda: { t: 'texto', v: 'por dia, sete dias por semana' },
    texto: {
      t: 'texto',
      v: 'Folga, férias e falta já estão na conta: quem cobre o posto é problema nosso, e **o valor não muda**.',
    },
  }),
  destaque: variante => variante === 'destaque',
  css,
  // The length comes from puro('numero') and not from the string txt returns. "24h" has 3
  // characters and stays at 240px, while "16 pessoas" has 10, passes 7 and gets ng-n1 at 150px.
  render: ({ txt, puro }) =>
    txt('rotulo', 'tk-rotulo') +
    txt('numero', classeDoNumero(puro('numero'))) +
    txt('legenda', 'ng-leg') +
    txt('texto', 'ng-texto'),
}
