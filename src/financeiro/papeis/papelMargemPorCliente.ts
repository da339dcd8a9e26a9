/*
 * Prints revenue, direct cost, direct margin, share of head office cost and result for each
 * client, with a total row. papelMargemPorCliente formats the rows through linhaDoCliente, sums
 * the columns itself and puts any caveats above the table so they are read before the numbers.
 * COLUNAS drives both the header and the totals, while the client cells are written by hand in the
 * same order.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { dinheiroDoPapel, notaDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { CORES, dinheiroEmNegrito, linhaDeNumeros, naCor } from '@/data/papel/celulas'
import { escaparHtml, negrito } from '@/data/papel/html'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { ComResultado } from '../margens/margemClientes'

type Linha = Omit<ComResultado, 'clienteId'> & { nome: string }

interface Margens extends RecorteDoRelatorio {
  linhas: readonly Linha[]
  estruturaCentavos: number
  /** Sem os salários, todo cliente parece dar lucro. */
  semFolha: string
  avisos?: readonly string[]
}

/**
 * Header, width and the field to be summed. The order must match the cells in linhaDoCliente:
 * moving a column in one place only would put amounts under the wrong title. "as const" keeps the
 * field names as literal types, so soma accepts no other field.
 */
const COLUNAS = [
  ['Receita', '13%', 'receitaCentavos'],
  ['Custo direto', '13%', 'custoDiretoCentavos'],
  ['Margem direta', '14%', 'margemDiretaCentavos'],
  ['Rateio sede', '12%', 'rateioCentavos'],
  ['Resultado', '14%', 'resultadoCentavos'],
] as const

/**
 * Only a negative amount turns red and bold; zero prints plain. The percentage follows in small
 * print in both cases.
 */
const comPercentual = (centavos: number, pct: number) =>
  (centavos < 0 ? naCor('#b91c1c', dinheiroEmNegrito(centavos)) : dinheiroDoPapel(centavos)) +
  letraMiuda(percentualEmTexto(pct))

const linhaDoCliente = (linha: Linha) =>
  linhaDeNumeros(
    negrito(linha.nome),
    dinheiroDoPapel(linha.receitaCentavos),
    dinheiroDoPapel(linha.custoDiretoCentavos),
    comPercentual(linha.margemDiretaCentavos, linha.margemDiretaPct),
    naCor(CORES.cinza, dinheiroDoPapel(linha.rateioCentavos)),
    comPercentual(linha.resultadoCentavos, linha.resultadoPct),
  )

export function papelMargemPorCliente(dados: Margens): string {
  const { linhas, estruturaCentavos, semFolha, avisos = [] } = dados
  // Returns formatted text, not a number, so it can go straight into a cell or a highlight but not
  // into further arithmetic.
  const soma = (campo: (typeof COLUNAS)[number][2]) => dinheiroDoPapel(somaDe(linhas, linha => linha[campo]))
  // semFolha comes first and empty texts are dropped, so no stray separator appears. With nothing
  // left, the note is omitted altogether.
  const antes = [semFolha, ...avisos].filter(Boolean).join(' · ')
  const nota = antes ? notaDoPapel(`<b>Leia antes do número:</b> ${escaparHtml(antes)}`) : ''
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Cliente' },
      ...COLUNAS.map(([cabecalho, largura]) => ({ cabecalho, largura, alinhamento: 'direita' as const })),
    ],
    linhas.map(linhaDoCliente),
    linhaDeNumeros('Total', ...COLUNAS.map(([, , campo]) => soma(campo))),
  )
  // The head office highlight shows estruturaCentavos as received, whereas the footer sums the
  // shares actually given to the clients listed.
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-margem-clientes',
    titulo: 'Relatório · Margem por Cliente',
    tituloJanela: 'Margem por cliente — relatório',
    destaques: [
      { rotulo: 'Clientes', valor: String(linhas.length) },
      { rotulo: 'Receita', valor: soma('receitaCentavos') },
      { rotulo: 'Custo direto', valor: soma('custoDiretoCentavos') },
      { rotulo: 'Estrutura (sede)', valor: dinheiroDoPapel(estruturaCentavos), apoio: 'rateada por receita' },
      { rotulo: 'Resultado', valor: soma('resultadoCentavos') },
    ],
    corpo: nota + tabela,
    linhas: linhas.length,
  })
}
