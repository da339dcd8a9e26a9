/*
 * Builds the HTML that describes one use of a vehicle on paper. One path sets checkout and return
 * side by side: `CELULAS` holds a function per row, `linhasDaComparacaoDoUso` runs each on both
 * inspections, and `tabelaDaComparacao` lays out the result. The other, `blocoDoUsoNoPapel`,
 * condenses the use into a one-row table followed by refuelling, tank and damage. Either
 * inspection may be null, and both paths put a phrase in its place.
 */
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { notaDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { textoDoTanque } from '../regras/nivelDoTanque'
import type { Vistoria } from '../tipos'
import { duracaoDoUso, emVermelho } from './papelDosUsos'
import { type ResumoDoUso, resumoDosAbastecimentos } from './resumo'
import { codigoCurto, confirmacaoEmTexto, kmEmTexto, mudancaDoTanque, textoDaEntrega } from './textos'

/** Cada célula é HTML. */
export interface LinhaDaComparacao {
  rotulo: string
  retirada: string
  devolucao: string
}

/**
 * A side that was not recorded is skipped, so only the inside being clean gives "dentro limpo";
 * with neither, the text is empty and the caller puts a dash.
 */
function limpeza({ limpezaInterna, limpezaExterna }: Vistoria): string {
  return [limpezaInterna && `dentro ${limpezaInterna}`, limpezaExterna && `fora ${limpezaExterna}`]
    .filter(Boolean)
    .join(', ')
}

function itensObrigatorios({ itensPrevistos, itensDoVeiculo }: Vistoria): string {
  if (!itensPrevistos.length) return ''
  // Only items marked "falta" count: three expected with one so marked gives "1 faltando" in red.
  const faltam = itensPrevistos.filter(id => itensDoVeiculo[id] === 'falta').length
  return faltam ? emVermelho(`${faltam} faltando`) : 'completos'
}

function confirmacao(vistoria: Vistoria): string {
  const { recusada, texto, detalhe } = confirmacaoEmTexto(vistoria)
  // Only a refused confirmation is red; the detail is added after it in the normal colour.
  return (recusada ? emVermelho(texto) : texto) + escaparHtml(detalhe)
}

/**
 * The order of the keys is the order of the rows. Each function returns HTML, so text typed by
 * people has to be escaped here.
 */
const CELULAS: Readonly<Record<string, (vistoria: Vistoria) => string>> = {
  'Data e hora': ({ em }) => dataHoraBr(em),
  'Quem registrou': ({ motoristaNome }) => escaparHtml(motoristaNome || '—'),
  Quilometragem: ({ km }) => kmEmTexto(km) || '—',
  Combustível: ({ combustivelPct }) => textoDoTanque(combustivelPct) || '—',
  'Pegou com / deixou com': ({ entrega }) => escaparHtml(textoDaEntrega(entrega) || '—'),
  Limpeza: vistoria => limpeza(vistoria) || '—',
  'Itens obrigatórios': itensObrigatorios,
  Confirmação: confirmacao,
  'Termo da vistoria': ({ id }) => escaparHtml(codigoCurto(id)),
}

const NAO_REGISTRADA = '<span style="color:#64748b">não registrada</span>'

export const linhasDaComparacaoDoUso = (retirada: Vistoria | null, devolucao: Vistoria | null): LinhaDaComparacao[] =>
  Object.entries(CELULAS).map(([rotulo, celula]) => ({
    rotulo,
    retirada: retirada ? celula(retirada) : NAO_REGISTRADA,
    devolucao: devolucao ? celula(devolucao) : NAO_REGISTRADA,
  }))

/**
 * The cells are already HTML when they get here, so they go in as they are.
 */
export const tabelaDaComparacao = (retirada: Vistoria | null, devolucao: Vistoria | null): string =>
  tabelaDeRegistros<LinhaDaComparacao>(
    [
      { cabecalho: '', largura: '24%', celula: ({ rotulo }) => `<b>${rotulo}</b>` },
      { cabecalho: 'Saída', largura: '38%', celula: linha => linha.retirada },
      { cabecalho: 'Volta', largura: '38%', celula: linha => linha.devolucao },
    ],
    linhasDaComparacaoDoUso(retirada, devolucao),
    '',
  )

/**
 * `semEla` is the phrase for a missing inspection, chosen by the caller because it differs between
 * checkout and return.
 */
function ladoNoPapel(vistoria: Vistoria | null, semEla: string): string {
  if (!vistoria) return semEla
  const km = kmEmTexto(vistoria.km)
  return `${dataHoraBr(vistoria.em)}${km && ` · <b>${km}</b>`}${letraMiuda(textoDaEntrega(vistoria.entrega))}`
}

export function blocoDoUsoNoPapel(resumo: ResumoDoUso): string {
  const { uso, comparacao } = resumo
  // Only matters when the return is missing: a use still open is told apart from one whose return
  // was never recorded.
  const volta = uso.estado === 'em-uso' ? 'ainda não voltou' : 'sem volta registrada'
  const tanque = mudancaDoTanque(uso)
  // Zero covers both no new damage and no comparison, so the note below tests `comparacao` first:
  // without one nothing is said about damage, and with one a zero prints "Nenhuma avaria nova no
  // uso".
  const novas = comparacao?.novas.length ?? 0
  // Parts that do not apply come out empty or null and are filtered away before joining, so they
  // leave no blank paragraph.
  return [
    tabelaDoPapel(
      [
        { cabecalho: 'Saída' },
        { cabecalho: 'Volta' },
        { cabecalho: 'Rodou', alinhamento: 'direita' },
        { cabecalho: 'Tempo fora', alinhamento: 'direita' },
      ],
      [
        `<tr><td>${ladoNoPapel(uso.retirada, 'sem saída registrada')}</td><td>${ladoNoPapel(uso.devolucao, volta)}</td><td class="dir">${kmEmTexto(uso.kmRodado) || '—'}</td><td class="dir">${duracaoDoUso(uso.minutos)}</td></tr>`,
      ],
    ),
    `<p>${escaparHtml(resumoDosAbastecimentos(resumo))}</p>`,
    tanque && `<p>Combustível: ${escaparHtml(tanque)}</p>`,
    comparacao &&
      (novas
        ? notaDoPapel(`${quantidadeComNome(novas, 'avaria nova', 'avarias novas')} no uso`, 'atencao')
        : notaDoPapel('Nenhuma avaria nova no uso', 'ok')),
  ]
    .filter(Boolean)
    .join('')
}
