import { comoContaRateada } from '@/beneficios/pagar/rateioDoBeneficio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { dinheiroDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { CORES, celulasDeNumeros, dinheiroEmNegrito, linhaDeNumeros } from '@/data/papel/celulas'
import { escaparHtml, negrito } from '@/data/papel/html'
import { percentualDoPapel } from '@/data/papel/papelFinanceiro'
import { relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { abrirRateios } from '../rateio'
import { type DespesasDoRelatorio, destaqueDasDespesas } from './papelContasAPagar'
import { despesaPaga, valorDaDespesa } from './valorDaDespesa'

const CATEGORIAS_POR_CENTRO = 5

function totaisDe(linhas: readonly Despesa[]) {
  const total = somaDe(linhas, valorDaDespesa)
  const pago = somaDe(linhas.filter(despesaPaga), valorDaDespesa)
  return { total, pago: dinheiroDoPapel(pago), aberto: dinheiroDoPapel(total - pago) }
}

const doMaiorAoMenor = (todas: readonly Despesa[], nomeDe: (linha: Despesa) => string) =>
  [...agruparPor(todas, nomeDe)]
    .map(([nome, linhas]) => ({ nome, linhas, ...totaisDe(linhas) }))
    .sort((a, b) => b.total - a.total)

const parte = (centavos: number, todo: number) => (todo > 0 ? percentualDoPapel((centavos / todo) * 100) : '—')

function linhasDoCentro(centro: ReturnType<typeof doMaiorAoMenor>[number], geral: number, dados: DespesasDoRelatorio) {
  const categorias = doMaiorAoMenor(centro.linhas, linha => dados.nomeDaCategoria(linha) || 'Sem categoria')
  const demais = categorias.slice(CATEGORIAS_POR_CENTRO)
  const outras = { nome: `outras ${demais.length} categoria(s)`, total: somaDe(demais, ({ total }) => total) }
  const numeros = [centro.aberto, centro.pago, dinheiroEmNegrito(centro.total), parte(centro.total, geral)]
  return [
    `<tr style="background:#f1f5f9"><td>${negrito(centro.nome)}</td><td class="cen">${centro.linhas.length}</td>${celulasDeNumeros(numeros)}</tr>`,
    ...[...categorias.slice(0, CATEGORIAS_POR_CENTRO), ...(outras.total > 0 ? [outras] : [])].map(
      ({ nome, total }) =>
        `<tr style="color:${CORES.cinza}"><td colspan="4" style="padding-left:6mm">${escaparHtml(nome)}</td><td class="dir">${dinheiroDoPapel(total)}</td><td class="dir">${parte(total, centro.total)}</td></tr>`,
    ),
  ]
}

export function papelDespesasPorCentroDeCusto(dados: DespesasDoRelatorio): string {
  const naoCanceladas = dados.despesas.filter(({ status }) => status !== 'Cancelada')
  const vivas = abrirRateios(naoCanceladas.map(comoContaRateada)).despesas
  const centros = doMaiorAoMenor(vivas, linha => dados.nomeDoPosto(linha) || 'Sem centro de custo')
  const { total, aberto, pago } = totaisDe(vivas)
  const linhas = centros.flatMap(centro => linhasDoCentro(centro, total, dados))
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-centro-de-custo',
    titulo: 'Relatório · Despesas por Centro de Custo',
    tituloJanela: 'Centro de custo — relatório',
    destaques: [
      { rotulo: 'Centros de custo', valor: String(centros.length) },
      { rotulo: 'Em aberto', valor: aberto },
      { rotulo: 'Pago', valor: pago },
      destaqueDasDespesas('Total do recorte', vivas),
    ],
    corpo: tabelaDoPapel(
      [
        { cabecalho: 'Centro de custo / categoria' },
        { cabecalho: 'Lanç.', alinhamento: 'centro', largura: '8%' },
        { cabecalho: 'Em aberto', alinhamento: 'direita', largura: '14%' },
        { cabecalho: 'Pago', alinhamento: 'direita', largura: '14%' },
        { cabecalho: 'Total', alinhamento: 'direita', largura: '14%' },
        { cabecalho: '% do total', alinhamento: 'direita', largura: '10%' },
      ],
      linhas,
      linhaDeNumeros('Total', '', aberto, pago, dinheiroDoPapel(total), ''),
    ),
    linhas: linhas.length,
  })
}
