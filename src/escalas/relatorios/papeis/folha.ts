/*
 * Holds what the schedule papers share: the base CSS, the call that assembles the document, the
 * split of rows into sheets and small HTML blocks for highlights, notes and legends. A paper
 * builds its body or pages from these blocks and hands them to papelDaEscala, which adds the
 * brand, month and layout taken from the same dados. The swatch classes in ESTILO are also the
 * ones the grid and calendar cells use, so renaming one means changing both sides.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import type { DestaqueDoPapel } from '@/data/papel/blocos'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { mesAnoAtual } from '@/shell/identidade/mesAnoAtual'
import type { Posto } from '../../tipos'
import { type DadosDosPapeisDaEscala, peloId } from '../dadosDosPapeis'

const ESTILO = `
.destaque:first-child{flex-grow:2.2}
.observacoes{margin-top:2.5mm;font-size:7.5pt}
.observacoes p{margin:0 0 1mm}
.legenda,.observacoes p:last-child{break-before:avoid}
.observacoes .fraco{color:#64748b;font-size:6.5pt}
.legenda{display:flex;flex-wrap:wrap;gap:1mm 5mm;margin-top:2mm;font-size:7pt}
.legenda i{display:inline-block;width:2.8mm;height:2.8mm;margin-right:1mm;border:.2mm solid #94a3b8;border-radius:.5mm;vertical-align:-.5mm}
.l-T,.l-dia{background:#4f46e5;color:#fff}
.l-C{background:#7c3aed;color:#fff}
.l-Fr{background:#bbf7d0}
.l-A{background:#fde68a}
.l-F,.l-x{background:#fff;color:#64748b}
.l-dia-p{background:#e0e7ff;color:#3730a3}`

/**
 * Noon UTC keeps the date on the same day in time zones west of Greenwich; midnight on the 1st
 * would already read as the previous month there.
 */
export const mesDoPapel = ({ deISO }: DadosDosPapeisDaEscala): string => mesAnoAtual(new Date(`${deISO}T12:00:00Z`))

/**
 * The empty corpo comes before the spread, so a paper made only of paginas can leave it out, while
 * the fields after the spread cannot be overridden by the caller. estiloExtra is appended to
 * ESTILO, so its rules win when specificity is equal.
 */
export const papelDaEscala = (
  dados: DadosDosPapeisDaEscala,
  { estiloExtra = '', ...papel }: Pick<Papel, 'relatorio' | 'titulo' | 'paginas' | 'estiloExtra'> & { corpo?: string },
): string =>
  montarPapel({
    corpo: '',
    ...papel,
    marca: dados.marca,
    identificacao: mesDoPapel(dados),
    orientacao: 'paisagem',
    fonte: 'moderna',
    densidade: 'compacta',
    estiloExtra: ESTILO + estiloExtra,
  })

/** Sempre ao menos uma, ainda que vazia. */
export const emFolhas = <T>(linhas: readonly T[], porFolha: number): T[][] =>
  Array.from({ length: Math.max(1, Math.ceil(linhas.length / porFolha)) }, (_, i) =>
    linhas.slice(i * porFolha, (i + 1) * porFolha),
  )

export const diasDoMes = (dias: readonly Dia[]): string => dias.map(dia => dia.slice(8)).join(', ')

export const clienteDoPosto = (dados: DadosDosPapeisDaEscala, posto: Posto | undefined): string =>
  peloId(dados.clientes, posto?.clienteId)?.nome ?? ''

/**
 * Dropping empty parts keeps a posto without a known client from ending in a loose dash.
 */
const postoECliente = (dados: DadosDosPapeisDaEscala, posto: Posto | undefined): string =>
  [posto?.nome || 'outro posto', clienteDoPosto(dados, posto)].filter(Boolean).join(' — ')

/** Um nome acabado em "Ltda." não ganha um segundo ponto. */
export const fraseDosPostos = (dados: DadosDosPapeisDaEscala, postos: readonly (Posto | undefined)[]): string =>
  `${postos.length > 1 ? 'Postos' : 'Posto'}: ${postos.map(posto => postoECliente(dados, posto)).join('; ')}`.replace(
    /\.?$/,
    '.',
  )

export const caixaDoPosto = (dados: DadosDosPapeisDaEscala, posto: Posto): DestaqueDoPapel => ({
  rotulo: 'Posto',
  valor: posto.nome,
  apoio: clienteDoPosto(dados, posto),
})

export const caixaDoPeriodo = (dados: DadosDosPapeisDaEscala): DestaqueDoPapel => ({
  rotulo: 'Período',
  valor: `${diaEMes(dados.deISO)} a ${diaEMes(dados.ateISO)}`,
  apoio: mesDoPapel(dados),
})

export const paragrafo = (texto: string, emNegrito = ''): string =>
  `<p>${emNegrito && `<b>${escaparHtml(emNegrito)}</b>`}${escaparHtml(texto)}</p>`

export const paragrafoFraco = (texto: string): string => `<p class="fraco">${escaparHtml(texto)}</p>`

/**
 * Takes ready HTML, such as the output of paragrafo, and skips false or empty parts, so callers
 * can pass conditional notes inline.
 */
export const observacoes = (...partes: (string | false)[]): string =>
  `<div class="observacoes">${partes.filter(Boolean).join('')}</div>`

export const legenda = (itens: readonly { classe: string; letra?: string; texto: string }[]): string =>
  `<div class="legenda">${itens
    .map(
      ({ classe, letra, texto }) => `<span><i class="${classe}"></i>${letra ? `<b>${letra}</b> ` : ''}${texto}</span>`,
    )
    .join('')}</div>`
