/*
 * Draws the payslip as a narrow card for the phone, with sections that fold. `cartao` is
 * configured once and returns the drawing, which stacks the brand, the net pay band, the earnings,
 * the deductions, the bases and the notes. Earnings and deductions come from the same list of
 * `verbas`, read once for each side. The net pay band is shared with the monthly drawings.
 */
import { escaparHtml, negrito } from '@/data/papel/html'
import { comPontos } from '@/data/texto/basico'
import { type DocumentoDePagamento, tituloDoDocumento } from '../documento'
import { caixa, cinza, comCnpj, type Desenho, marcaNoTopo } from './blocos'
import { ondeCai, voceRecebe } from './desenhosDoMes'
import { competenciaDoDocumento, dinheiro, quantia } from './formatos'
import { graficoDosDescontos } from './graficoDosDescontos'

/**
 * Escapes the label itself, so callers pass plain text; escaping it earlier would show the
 * entities on screen.
 */
const linha = (rotulo: string, valor: string, apoio?: string | null): string =>
  caixa('linha', `<span>${escaparHtml(rotulo)}${cinza(apoio)}</span>`, negrito(valor))

/**
 * Uses the browser's own `details` element, so folding needs no script. The title and the side
 * text are inserted unescaped.
 */
const secao = (titulo: string, aoLado: string, linhas: readonly string[], aberta = true): string =>
  `<details${aberta ? ' open' : ''}><summary><span>${titulo}</span><b>${aoLado}</b></summary>${linhas.join('')}</details>`

/**
 * A zero or missing amount yields an empty list, which `flatMap` removes. An item with amounts on
 * both sides would appear in both sections.
 */
const linhasDoLado = ({ verbas }: DocumentoDePagamento, lado: 'provento' | 'desconto'): string[] =>
  verbas.flatMap(verba => (verba[lado] ? linha(verba.descricao, quantia(verba[lado]), verba.referencia) : []))

/**
 * The sign is written by hand and the amount made absolute: 450000 now against 460000 before gives
 * "−R$ 100,00". Equal months give "+R$ 0,00". A previous net of 0 still counts as a month to
 * compare with; null or undefined gives no sentence.
 */
function contraOMesAnterior({ liquido, extras }: DocumentoDePagamento): string {
  const anterior = extras?.mesAnterior?.liquido
  if (typeof anterior !== 'number') return ''
  return `${liquido < anterior ? '−' : '+'}${dinheiro(Math.abs(liquido - anterior))} em relação ao mês anterior`
}

/**
 * Absent reminders are filtered out first, so no empty note box is drawn.
 */
function lembretes({ extras }: DocumentoDePagamento): string {
  const frases = [
    extras?.bancoDeHoras && `Banco de horas: ${negrito(extras.bancoDeHoras)}.`,
    extras?.feriasAVencer && `Férias: ${escaparHtml(extras.feriasAVencer)}.`,
  ].filter(Boolean)
  return frases.length ? caixa('nota', frases.join(' ')) : ''
}

/**
 * `comGrafico` governs the reminders as well as the chart.
 */
export const cartao =
  ({ comGrafico }: { comGrafico: boolean }): Desenho =>
  (doc, { mostrarFgts = true }) => {
    const { pessoa, bases } = doc
    // Turning `mostrarFgts` off hides only the month's deposit; the FGTS base remains. Missing
    // bases show a dash through `dinheiro`.
    const dasBases = [
      linha('Salário de contribuição INSS', dinheiro(bases?.baseInss)),
      linha('Base do FGTS', dinheiro(bases?.baseFgts)),
      mostrarFgts ? linha('FGTS depositado no mês', dinheiro(bases?.fgtsMes)) : '',
      linha('Base do imposto de renda', dinheiro(bases?.baseIrrf)),
    ]
    // The bases section is the one that starts closed, which is why its heading says "ver" where
    // the others carry a total.
    return [
      marcaNoTopo(doc, { sublinha: comPontos(tituloDoDocumento(doc), competenciaDoDocumento(doc)) }),
      caixa('faixa', voceRecebe(doc, comPontos(ondeCai(doc), contraOMesAnterior(doc)))),
      comGrafico ? graficoDosDescontos(doc) : '',
      secao('Vencimentos', dinheiro(doc.totalProventos), linhasDoLado(doc, 'provento')),
      secao('Descontos', dinheiro(doc.totalDescontos), linhasDoLado(doc, 'desconto')),
      secao('Bases e FGTS', 'ver', dasBases, false),
      comGrafico ? lembretes(doc) : '',
      ...(doc.mensagens ?? []).map(mensagem => caixa('nota', escaparHtml(mensagem))),
      caixa(
        'pe',
        cinza(comPontos(pessoa.nome, pessoa.matricula && `matrícula ${pessoa.matricula}`, pessoa.cargo)),
        cinza(comPontos(doc.empresa.nome, comCnpj(doc))),
      ),
    ].join('')
  }
