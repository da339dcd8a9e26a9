/*
 * Presents the collective agreement attached to the proposal in one of three arrangements: a
 * document card, a row of facts or a large base date. The render method first makes sure the
 * agreement has a name and shows a notice in place of the data if it does not. The amount of text
 * then picks one of two size steps, which the CSS applies through variables set on the root
 * element. Facts left blank are dropped before anything is drawn, so the number of columns and
 * lines follows what was filled in.
 */
import { escaparHtml } from '@/data/papel/html'
import { degrausPassados } from '../apresentacao/medidas'
import { avisoSemDados, classeDoTitulo, estiloDosDados } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'
import type { ConvencaoDaProposta } from '../propostas/tipos'
import { colunasIguais } from './grade'

const l = '.tk-l-convencao'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * The root element carries .cv-d0 or .cv-d1, and the phrase, name and value sizes are read from
 * the variables set there. The !important on .cv-fatos in portrait is needed to beat the inline
 * column style that render writes on that element.
 */
const css = `${estiloDosDados('convencao')}
${l} .cv-d0{--frase-px:29px;--nome-px:38px;--val-px:32px}
${l} .cv-d1{--frase-px:23px;--nome-px:30px;--val-px:25px}
${l} .tk-rotulo{margin-bottom:14px}
${l} .cv-frase{font-size:var(--frase-px);line-height:1.5;color:var(--texto2)}
${escuro} .cv-frase{color:rgba(255,255,255,.82)}
${l} .cv-corpo{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,54fr) minmax(0,46fr);gap:80px;align-items:center}
${l} :is(.cv-esq,.cv-dir){min-width:0}
${l} .cv-doc{position:relative;min-width:0;padding:52px 46px;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio);box-shadow:0 18px 50px rgba(15,23,42,.08)}
${escuro} .cv-doc{background:rgba(255,255,255,.08);border-color:rgba(255,255,255,.16);box-shadow:none}
${l} .cv-selo{display:flex;align-items:center;justify-content:center;width:110px;height:110px;margin-bottom:30px;border-radius:50%;background:var(--prim)}
${l} .cv-selo .tk-ico{width:56px;height:56px;color:var(--sobre-prim)}
${escuro} .cv-selo{background:var(--prim-escuro)}
${escuro} .cv-selo .tk-ico{color:var(--escuro)}
${l} .cv-doc-tipo{display:flex;align-items:center;gap:10px;font-size:18px;color:var(--texto2)}
${l} .cv-doc-tipo .tk-ico{width:22px;height:22px}
${escuro} .cv-doc-tipo{color:rgba(255,255,255,.76)}
${l} .cv-doc-nome{font-family:var(--f-tit);font-weight:700;font-size:var(--nome-px);line-height:1.2;margin-top:10px;overflow-wrap:anywhere}
${l} .cv-doc-linhas{margin-top:28px;padding-top:22px;border-top:1px solid var(--borda);display:grid;gap:14px}
${escuro} .cv-doc-linhas{border-color:rgba(255,255,255,.18)}
${l} .cv-rot{font-size:17px;line-height:1.3;color:var(--texto2)}
${escuro} .cv-rot{color:rgba(255,255,255,.74)}
${l} .cv-doc-linhas .cv-val{font-size:22px;font-weight:600;line-height:1.35}
${l} .cv-data{display:flex;flex-direction:column;gap:20px;min-width:0}
${l} .cv-data .tk-ico{width:84px;height:84px;align-self:flex-start}
${l} .cv-data .tk-num{font-size:92px}
${l} .cv-data .cv-longa{font-size:58px;line-height:1.05}
${l} .cv-quem{font-size:24px;line-height:1.45;margin-bottom:24px}
${l} .cv-fatos{display:grid;gap:32px;margin-top:52px}
${l} .cv-fatos>div{min-width:0;border-top:4px solid var(--prim);padding-top:22px}
${escuro} .cv-fatos>div{border-color:var(--prim-escuro)}
${l} .cv-fatos .cv-val{font-family:var(--f-tit);font-weight:700;font-size:var(--val-px);line-height:1.25;margin-top:6px;overflow-wrap:anywhere}
${l} .cv-aberto{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l}${emPe} .cv-corpo{grid-template-columns:minmax(0,1fr);align-content:center;gap:56px}
${l}${emPe} .cv-fatos{grid-template-columns:minmax(0,1fr)!important}`

/**
 * Label and value pairs in a fixed order, without those whose value is missing or only spaces. The
 * name must stay first, because the selo variant skips the first pair when it lists the rest.
 */
const fatosDe = ({ nome, sindicato, dataBase }: ConvencaoDaProposta): [rotulo: string, valor: string][] =>
  [
    ['Convenção', nome],
    ['Sindicato', sindicato],
    ['Data-base', dataBase],
  ].filter((fato): fato is [string, string] => Boolean(fato[1]?.trim()))

/**
 * Labels are the fixed texts of fatosDe and go in as they are; the values come from the proposal
 * and are escaped.
 */
const emHtml = (fatos: readonly [string, string][]): string =>
  fatos
    .map(
      ([rotulo, valor]) =>
        `<div><div class="cv-rot">${rotulo}</div><div class="cv-val">${escaparHtml(valor)}</div></div>`,
    )
    .join('')

/**
 * Adds up the characters of the title, the phrase and the facts' values, leaving out the labels.
 * With 40 + 200 + 120 = 360 and an aperto of 1, the weight is above the 340 limit; on a4Paisagem
 * it becomes 306 and stays below.
 */
function degrauDaConvencao({ puro, aperto, formato }: ContextoDoSlide, convencao: ConvencaoDaProposta): number {
  const dosFatos = fatosDe(convencao).reduce((soma, [, valor]) => soma + valor.length, 0)
  const peso = (puro('titulo').length + puro('frase').length + dosFatos) * aperto
  // One limit goes with the two steps in the CSS. A second limit would also need a .cv-d2 rule, or
  // the size variables would be left unset.
  return degrausPassados(peso * (formato === 'a4Paisagem' ? 0.85 : 1), [340])
}

export const convencao: LayoutDeSlide = {
  id: 'convencao',
  nome: 'Convenção coletiva',
  grupo: 'Dados da proposta',
  descricao: 'A convenção que define os salários da proposta, e a data em que eles são reajustados.',
  variantes: [
    { id: 'selo', nome: 'Com documento' },
    { id: 'fatos', nome: 'Em colunas' },
    { id: 'dataBase', nome: 'Data-base em destaque' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'frase', rotulo: 'Explicação', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Base dos salários' },
    titulo: { t: 'texto', v: 'O reajuste tem dia e índice' },
    frase: {
      t: 'texto',
      v: 'O valor só muda na **data-base da convenção**, pelo índice que ela define. Nunca por uma carta nossa no meio do ano.',
    },
  }),
  css,
  render(contexto) {
    const { slide, txt, puro, icone, dados } = contexto
    const { variante } = slide
    const daProposta = dados?.d.convencao
    const titulo = puro('titulo')
    // In the other two variants the title stands in one of two columns, so classeDoTitulo gets its
    // own limits of 40 and 70.
    const classe = variante === 'fatos' ? classeDoTitulo(titulo) : classeDoTitulo(titulo, 40, 70)
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    // Covers a slide drawn without proposal data, a proposal without an agreement and a name made
    // only of spaces. Past this point the name is known to have text.
    if (!daProposta?.nome.trim())
      return `<div class="dc-raiz ${classe}">${cabecalho}${avisoSemDados('A convenção coletiva da proposta entra aqui: nome, sindicato e data-base.')}</div>`

    // The union and the base date may be absent; the empty defaults let trim and length be used on
    // them below.
    const { nome, sindicato = '', dataBase = '' } = daProposta
    const frase = txt('frase', 'cv-frase')
    // Wraps the content of each arrangement, so the title class and the size step are applied the
    // same way in all of them.
    const raiz = (dentro: string) =>
      `<div class="dc-raiz ${classe} cv-d${degrauDaConvencao(contexto, daProposta)}">${dentro}</div>`

    // Without a base date there is nothing to enlarge, so this variant falls through to the
    // columns of facts at the end.
    if (variante === 'dataBase' && dataBase.trim()) {
      // Dates above 14 characters drop from 92px to 58px. "1º de janeiro" has 13 and stays large,
      // while "1º de fevereiro" has 15 and shrinks.
      const numero = `tk-num${dataBase.length > 14 ? ' cv-longa' : ''}`
      const data = `<div class="cv-data">${icone('calendar-check', '', 1.6)}<div class="${numero}">${escaparHtml(dataBase)}</div><div class="cv-rot">data-base do reajuste, pelo índice da convenção</div></div>`
      // A blank union gives an empty string here, so no loose line break follows the name.
      const doSindicato = sindicato.trim() && `<br/>${escaparHtml(sindicato)}`
      const quem = `<div class="cv-quem"><b>${escaparHtml(nome)}</b>${doSindicato}</div>`
      return raiz(`<div class="cv-corpo">${data}<div class="cv-dir">${cabecalho}${quem}${frase}</div></div>`)
    }
    const fatos = fatosDe(daProposta)
    if (variante === 'selo') {
      // Leaves out the name, which the card already shows in larger type. This relies on the check
      // above: with a blank name, the first pair would be the union instead.
      const linhas = fatos.slice(1)
      // With neither union nor base date, the block is omitted along with its dividing line.
      const abaixo = linhas.length ? `<div class="cv-doc-linhas">${emHtml(linhas)}</div>` : ''
      const documento = `<div class="cv-doc"><div class="cv-selo">${icone('scale', '', 1.8)}</div><div class="cv-doc-tipo">${icone('file-text')}Convenção coletiva de trabalho</div><div class="cv-doc-nome">${escaparHtml(nome)}</div>${abaixo}</div>`
      return raiz(`<div class="cv-corpo"><div class="cv-esq">${cabecalho}${frase}</div>${documento}</div>`)
    }
    // The name is always among the facts here, so there are between one and three columns.
    return raiz(
      `${cabecalho}<div class="cv-aberto">${frase}<div class="cv-fatos" style="${colunasIguais(fatos.length)}">${emHtml(fatos)}</div></div>`,
    )
  },
}
