/*
 * Writes the service description of a note as a single line of text. `discriminacaoDaNota` lines
 * up optional sentences: service and month, invoice text, place, withheld taxes and INSS
 * deductions. Parts with nothing to say yield a falsy value and are dropped before joining.
 * Withheld amounts come from the note's values, while the deductions come from the invoice.
 */
import type { TributoRetido } from '@/data/base/tributosRetidos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import { comoLista } from '../fatura/leitura'
import type { ServicoFiscal } from '../fiscal/tipos'
import type { Fatura } from '../tipos'
import type { ValoresDaNota } from './tipos'

const NORMA = 'IN RFB 2.110/2022'

const DEDUCOES = [
  ['materialCentavos', 'Materiais e equipamentos', 'arts. 116 e 117'],
  ['valeTransporteCentavos', 'Vale-transporte', 'art. 120'],
  ['alimentacaoCentavos', 'Alimentação fornecida', 'art. 120'],
] as const

/**
 * Line breaks, tabs and other control characters collapse into one space, and a missing text
 * becomes ''.
 */
const numaLinha = (texto: string | undefined) => (texto ?? '').replace(/[\s\p{Cc}]+/gu, ' ').trim()

function fraseDasRetencoes(valores: ValoresDaNota): string {
  const { inssCentavos, irrfCentavos, pisCentavos, cofinsCentavos, csllCentavos, issRetido, issCentavos } = valores
  // The `Record` type demands an entry for each `TributoRetido`, and the order here is the order
  // in the text. A zero amount stays 0 and is filtered out below.
  const frases: Record<TributoRetido, string | number | false> = {
    inss: inssCentavos && `INSS ${formatarCentavos(inssCentavos)}`,
    irrf: irrfCentavos && `IRRF ${formatarCentavos(irrfCentavos)}`,
    pcc:
      (pisCentavos || cofinsCentavos || csllCentavos) &&
      `PIS ${formatarCentavos(pisCentavos)}, COFINS ${formatarCentavos(cofinsCentavos)}, CSLL ${formatarCentavos(csllCentavos)}`,
    iss: issRetido && issCentavos && `ISS ${formatarCentavos(issCentavos)}`,
  }
  const partes = Object.values(frases).filter(Boolean)
  return partes.length ? `Retenções na fonte: ${partes.join('; ')}.` : ''
}

/** A dedução que a nota não discrimina, o tomador não pode fazer. */
function fraseDasDeducoes({ retencoes }: Pick<Fatura, 'retencoes'>): string {
  const inss = comoLista(retencoes?.itens).find(item => item.id === 'inss')
  const deducoes = DEDUCOES.map(([campo, rotulo, artigo]) => ({
    rotulo,
    artigo,
    valor: inteiroPositivo(inss?.deducoes?.[campo]),
  })).filter(({ valor }) => valor)
  // Without an INSS item or a deduction there is no sentence at all, not even the base.
  if (!inss || !deducoes.length) return ''
  const bruto = inteiroPositivo(retencoes?.brutoCentavos)
  const base = inteiroPositivo(inss.baseCentavos)
  const total = deducoes.reduce((soma, { valor }) => soma + valor, 0)
  const lista = deducoes.map(({ rotulo, artigo, valor }) => `${rotulo} ${formatarCentavos(valor)} (${artigo})`)
  // The last sentence appears when the base is higher than gross minus deductions. With gross
  // 100000, deductions 60000 and base 50000 centavos, 50000 > 40000, so the minimum was applied.
  return [
    `Retenção de ${inss.pct > 0 ? `${percentualEmTexto(inss.pct)} ` : ''}de INSS prevista na ${NORMA}.`,
    `Deduções da base de cálculo: ${lista.join('; ')} — total ${formatarCentavos(total)}.`,
    `Base de cálculo do INSS ${formatarCentavos(base)}${bruto ? ` (valor do serviço ${formatarCentavos(bruto)})` : ''}.`,
    bruto && base > bruto - total ? `Base no mínimo da ${NORMA}, art. 117.` : '',
  ].join(' ')
}

export function discriminacaoDaNota(nota: {
  servico: ServicoFiscal | null
  competencia: Mes
  fatura: Pick<Fatura, 'descricao' | 'retencoes'>
  local?: { nome: string; uf: string } | null
  valores: ValoresDaNota
}): string {
  const { servico, fatura, local, valores } = nota
  // Cleaning comes before `||`, so a name made only of spaces also falls through to the next
  // option.
  const nome = numaLinha(servico?.descricaoPadrao) || numaLinha(servico?.nome) || 'Prestação de serviços'
  const mes = mesBr(nota.competencia)
  const descricao = numaLinha(fatura.descricao)
  // The invoice text is left out when it merely repeats the service name, ignoring case. The
  // `replace` ends it with one full stop whether or not it had one. Deductions are explained only
  // if the note withholds INSS.
  const frases = [
    `${nome}${mes && ` — competência ${mes}`}.`,
    descricao && descricao.toLowerCase() !== nome.toLowerCase() && descricao.replace(/\.?$/, '.'),
    local && `Local da prestação: ${local.nome}/${local.uf}.`,
    fraseDasRetencoes(valores),
    valores.inssCentavos && fraseDasDeducoes(fatura),
  ]
  return numaLinha(frases.filter(Boolean).join(' '))
}
