/*
 * Builds the printable HTML report of the executive panel from figures already calculated. Table
 * cells are made by small helpers that escape their text, rows join those cells, and the shared
 * paper blocks wrap them into tables, highlights and sections. `papelDoBi` puts the sections in
 * order and hands them to `montarPapel` together with the pie styles, which the events section
 * depends on.
 */
import { dataHoraBr, diaBr, mesBr } from '@/data/calendario/textos'
import { colunaADireita, destaquesDoPapel, dinheiroDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pluralizar } from '@/data/texto/basico'
import type { ResultadoDaCasa } from './noites'
import { ESTILO_DAS_PIZZAS, pizzaEmHtml } from './pizza'
import { type LinhaAReceber, periodoDoRecebido } from './receber'

export interface DadosDoBi {
  marca: MarcaDoPapel
  periodoRotulo: string
  geradoEm: string
  dinheiro: {
    recebido: number
    /**
     * Centavos received in the period from invoices not settled in it; when absent or 0, the
     * highlight shows the bare period label.
     */
    emParte?: number
    aReceber: number
    vencido: number
    historico: readonly { mes: string; centavos: number }[]
  }
  eventos: {
    qtd: number
    receita: number
    custo: number
    margem: number
    porCasa: readonly ResultadoDaCasa[]
    noites: readonly { data: string; nome: string; pessoas: number; receita: number; margem: number }[]
  }
  /**
   * Printed in the order received, and its length is the invoice count under "A receber", so it
   * should hold the same invoices that make up `dinheiro.aReceber`.
   */
  abertas: readonly (LinhaAReceber & { clienteNome: string })[]
}

/**
 * Escaping happens here, once per cell, so a client name containing `<` prints as text. `unknown`
 * lets numbers through without converting them first.
 */
const celula = (texto: unknown) => `<td>${escaparHtml(texto)}</td>`
const numero = (texto: unknown) => `<td class="dir">${escaparHtml(texto)}</td>`
/**
 * Joins its arguments as raw HTML: pass it results of `celula` or `numero`, never plain text.
 */
const linha = (...celulas: string[]) => `<tr>${celulas.join('')}</tr>`

function secaoDosEventos({ qtd, receita, custo, margem, porCasa, noites }: DadosDoBi['eventos']): string {
  // Without nights the whole section is left out, heading included, since an empty string vanishes
  // in the final join.
  if (!qtd) return ''
  const totais = destaquesDoPapel([
    { rotulo: 'Cobrado das casas', valor: dinheiroDoPapel(receita), apoio: pluralizar(qtd, 'noite', 'noites') },
    { rotulo: 'Gasto', valor: dinheiroDoPapel(custo) },
    { rotulo: 'Lucro', valor: dinheiroDoPapel(margem) },
  ])
  // A house with zero or negative profit has no slice in the second pie, so those percentages are
  // shares of the profitable houses' sum, not of `margem`. A pie without positive values returns
  // an empty string and leaves the other alone.
  const pizzas = [
    pizzaEmHtml(
      porCasa.map(casa => ({ rotulo: casa.nome, valor: casa.receita })),
      'Receita por casa',
    ),
    pizzaEmHtml(
      porCasa.map(casa => ({ rotulo: casa.nome, valor: casa.margem })),
      'Lucro por casa',
    ),
  ].join('')
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Noite' },
      { cabecalho: 'Casa' },
      colunaADireita('Pessoas'),
      colunaADireita('Receita'),
      colunaADireita('Lucro'),
    ],
    noites.map(noite =>
      linha(
        celula(diaBr(noite.data)),
        celula(noite.nome),
        numero(noite.pessoas),
        numero(dinheiroDoPapel(noite.receita)),
        numero(dinheiroDoPapel(noite.margem)),
      ),
    ),
  )
  return secaoDoPapel('Noites de eventos', `${totais}<div class="pizzas">${pizzas}</div>${tabela}`)
}

export function papelDoBi({ marca, periodoRotulo, geradoEm, dinheiro, eventos, abertas }: DadosDoBi): string {
  const { recebido, emParte, aReceber, vencido, historico } = dinheiro
  const meses = tabelaDoPapel(
    [{ cabecalho: 'Mês' }, colunaADireita('Recebido')],
    historico.map(({ mes, centavos }) => linha(celula(mesBr(mes)), numero(dinheiroDoPapel(centavos)))),
  )
  // Shows the balance still owed rather than the invoice's face value, so a partly paid invoice
  // appears with what remains.
  const emAberto = tabelaDoPapel(
    [{ cabecalho: 'Fatura' }, { cabecalho: 'Cliente' }, { cabecalho: 'Vencimento' }, colunaADireita('Saldo')],
    abertas.map(uma =>
      linha(
        celula(uma.numero ?? '—'),
        celula(uma.clienteNome),
        celula(diaBr(uma.dataVencimento) || '—'),
        numero(dinheiroDoPapel(uma.saldoCentavos)),
      ),
    ),
  )
  // The sections in `corpo` print in array order. The attention highlight is spread in only when
  // `vencido` is above zero; otherwise the `realce` key is not there at all. `estiloExtra` must go
  // along, as the pie markup relies on those classes for its layout.
  return montarPapel({
    relatorio: 'bi-executivo',
    marca,
    titulo: 'BI Executivo',
    identificacao: `O que entrou ${periodoRotulo}`,
    emitidoEm: geradoEm,
    corpo: [
      destaquesDoPapel([
        {
          rotulo: 'Recebido, com eventos',
          valor: dinheiroDoPapel(recebido),
          apoio: periodoDoRecebido(periodoRotulo, emParte),
        },
        {
          rotulo: 'A receber',
          valor: dinheiroDoPapel(aReceber),
          apoio: pluralizar(abertas.length, 'fatura', 'faturas'),
        },
        { rotulo: 'Vencido', valor: dinheiroDoPapel(vencido), ...(vencido > 0 && { realce: 'atencao' as const }) },
      ]),
      secaoDosEventos(eventos),
      secaoDoPapel('Tudo o que está em aberto', emAberto),
      secaoDoPapel('Recebido mês a mês', meses),
    ].join(''),
    rodape: `Gerado em ${escaparHtml(dataHoraBr(geradoEm))}`,
    estiloExtra: ESTILO_DAS_PIZZAS,
    densidade: 'compacta',
  })
}
