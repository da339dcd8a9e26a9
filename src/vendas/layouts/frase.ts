import { degrauDoComprimento } from '../apresentacao/medidas'
import type { LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-frase'
const escuro = `${l}.tk-escuro`
const emPe = `${l}.tk-f-a4Retrato`

const css = `
${l} .tk-miolo{justify-content:center;gap:34px}
${l} .fr-frase{font-family:var(--f-tit);font-weight:var(--peso-tit);letter-spacing:-.02em;line-height:1.14;max-width:1320px;text-wrap:balance;overflow-wrap:anywhere}
${l} .fr-f0{font-size:84px}
${l} .fr-f1{font-size:66px}
${l} .fr-f2{font-size:50px}
${l} .fr-f3{font-size:38px;line-height:1.25}
${l} .fr-f4{font-size:29px;line-height:1.35}
${emPe} .fr-f0{font-size:74px}
${emPe} .fr-f1{font-size:60px}
${l}.tk-v-marca.tk-escuro .tk-rotulo{color:rgba(255,255,255,.8)}
${l}.tk-v-centro .tk-miolo{align-items:center;text-align:center}
${l}.tk-v-lateral .fr-frase{border-left:10px solid var(--prim);padding-left:48px}
${escuro}.tk-v-lateral .fr-frase{border-color:var(--prim-escuro)}`

export const frase: LayoutDeSlide = {
  id: 'frase',
  nome: 'Frase de abertura',
  grupo: 'Abertura',
  descricao: 'Uma frase só, em letra grande: o que vocês ouviram do cliente, ou o que muda para ele.',
  variantes: [
    { id: 'grande', nome: 'Grande, à esquerda' },
    { id: 'centro', nome: 'Centralizada' },
    { id: 'lateral', nome: 'Com barra ao lado' },
    { id: 'marca', nome: 'Na cor da empresa' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'frase', rotulo: 'A frase', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'bloco', id: 'slide.abertura.titulo' },
    frase: { t: 'texto', v: 'Das 18h às 6h, quem chega encontra **duas pessoas** na portaria, e não uma.' },
  }),
  destaque: variante => variante === 'marca',
  css,
  render: ({ txt, puro }) =>
    txt('rotulo', 'tk-rotulo') +
    txt('frase', `fr-frase fr-f${degrauDoComprimento(puro('frase'), [70, 140, 280, 600])}`),
}
