/*
 * Draws the documents that end in a signed receipt for one kind of payment: advance, benefits,
 * vacation, thirteenth salary, termination and intermittent work. The last four share `reciboCom`,
 * which takes a function that turns the extras into HTML and places the result after the personal
 * data. The advance and the benefits compose their blocks directly, because their bodies differ
 * from the usual statement.
 */
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import type { ExtrasDoContracheque } from '../documento'
import {
  assinatura,
  cabecalho,
  caixa,
  type Desenho,
  dadosDaPessoa,
  demonstrativo,
  fatos,
  recibo,
  reciboConferivel,
  tabela,
  tabelaDeVerbas,
  totais,
} from './blocos'
import { dataEscrita, dinheiro, ouTraco, quantia, quantiaSeHouver } from './formatos'

export const adiantamento: Desenho = (doc, opcoes) => {
  // With a known month the note names it; without one it says "do mês", so the sentence stays
  // complete.
  const mes = doc.extras?.adiantamento?.descontaEm
  const quando = mes ? `de ${escaparHtml(competenciaPorExtenso(mes))}` : 'do mês'
  const nota = caixa('nota', `Este adiantamento será descontado na folha ${quando}.`)
  return cabecalho(doc) + dadosDaPessoa(doc, opcoes) + tabelaDeVerbas(doc) + totais(doc) + nota + recibo(doc)
}

/**
 * The table comes from the benefit items, not from `verbas`, and the receipt has its own sentence
 * in place of the shared one. A value of zero is printed, whereas a zero discount leaves its cell
 * blank. No items leaves only the table heading.
 */
export const beneficio: Desenho = (doc, opcoes) => {
  const itens = (doc.extras?.beneficio?.itens ?? []).map(({ nome, quantidade, valor, desconto }) => [
    ouTraco(nome),
    ouTraco(quantidade),
    quantia(valor),
    quantiaSeHouver(desconto),
  ])
  const frase = `<p>Recebi os benefícios acima referentes a ${escaparHtml(competenciaPorExtenso(doc.competencia))}.</p>`
  return [
    cabecalho(doc),
    dadosDaPessoa(doc, opcoes),
    tabela(['Benefício', 'Quantidade', 'Valor', 'Desconto previsto'], itens, 2),
    caixa('recibo', frase, assinatura(doc)),
  ].join('')
}

/**
 * Missing extras become an empty object, so the functions passed in can destructure without
 * checking first.
 */
const reciboCom =
  (oQueTemDeSeu: (extras: ExtrasDoContracheque) => string): Desenho =>
  (doc, opcoes) =>
    demonstrativo(doc, opcoes, { depoisDaPessoa: oQueTemDeSeu(doc.extras ?? {}) }) +
    reciboConferivel(doc, opcoes, { porExtenso: true })

/**
 * Empty dates are dropped before joining: two dates give "01/03/2026 a 30/03/2026", one gives just
 * that date, with no stray " a ".
 */
const deAte = (de: unknown, ate: unknown): string => [de, ate].map(dataEscrita).filter(Boolean).join(' a ')

export const ferias = reciboCom(({ ferias = {} }) =>
  fatos('pessoa', [
    ['Período aquisitivo', ferias.aquisitivo],
    ['Gozo', deAte(ferias.gozoInicio, ferias.gozoFim)],
    ['Dias', ferias.dias],
    ['Retorno ao trabalho', dataEscrita(ferias.retorno)],
  ]),
)

/**
 * Seven twelfths read "7/12". The first instalment gets its label and amount only when the amount
 * is not zero.
 */
export const decimo = reciboCom(({ decimo = {} }) =>
  fatos('pessoa', [
    ['Avos', decimo.avos && `${decimo.avos}/12`],
    decimo.primeiraParcela && ['1ª parcela', dinheiro(decimo.primeiraParcela)],
  ]),
)

export const rescisao = reciboCom(({ rescisao = {} }) =>
  fatos('pessoa', [
    ['Motivo', rescisao.motivo],
    ['Aviso prévio', rescisao.aviso],
    ['Desligamento', dataEscrita(rescisao.desligamento)],
    ['Projeção do aviso', dataEscrita(rescisao.projecao)],
  ]),
)

/**
 * Returns a table where the others return facts, since there may be many calls to work. `ouTraco`
 * escapes each cell and fills the blank ones.
 */
export const intermitente = reciboCom(({ intermitente }) =>
  tabela(
    ['Convocação', 'Local', 'Horas'],
    (intermitente?.convocacoes ?? []).map(({ inicio, fim, local, horas }) =>
      [deAte(inicio, fim), local, horas].map(ouTraco),
    ),
    1,
  ),
)
