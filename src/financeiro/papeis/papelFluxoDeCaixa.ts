/*
 * Prints the cash projection: opening and closing balance, the critical day, the warnings and a
 * table of the days on which money moves. papelFluxoDeCaixa takes a projection already calculated,
 * drops the idle days, cuts the rest to DIAS_NO_PAPEL and chooses its warnings by whether the
 * projection has a day of shortage. The balances are read from the projection, so hiding a day
 * changes no figure.
 */
import { dataDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { aDireita, CORES, dinheiroEmNegrito, dinheiroOuTraco, naCor } from '@/data/papel/celulas'
import { notaDosAvisos } from '@/data/papel/papelFinanceiro'
import { daPrimeiraAUltima, type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { CaixaProjetado } from '../projecao/montarProjecao'
import { faltaContar } from '../projecao/porFaturar'
import type { ProjecaoDeCaixa } from '../projecao/projetarCaixa'

/**
 * Counts days with movement, not calendar days, so the table may span a much longer period.
 */
const DIAS_NO_PAPEL = 45

/**
 * A negative balance turns red; zero or more inherits the colour of the surrounding text.
 */
const COLUNAS: ColunaDeRegistros<ProjecaoDeCaixa['pontos'][number]>[] = [
  { cabecalho: 'Dia', largura: '16%', celula: dia => dataDoPapel(dia.data) },
  aDireita('Entradas', undefined, dia => dinheiroOuTraco(dia.entradasCentavos, CORES.verde)),
  aDireita('Saídas', undefined, dia => dinheiroOuTraco(dia.saidasCentavos, CORES.vermelho)),
  aDireita('Saldo ao fim do dia', undefined, ({ saldoCentavos }) =>
    naCor(saldoCentavos < 0 ? CORES.vermelho : 'inherit', dinheiroEmNegrito(saldoCentavos)),
  ),
]

export function papelFluxoDeCaixa(
  dados: RecorteDoRelatorio & Pick<CaixaProjetado, 'projecao' | 'mesesDosContratos' | 'graves'>,
): string {
  const { projecao } = dados
  const { pontos, diaDoAperto, menorSaldoEm, aReceberAtrasadoCentavos, aPagarAtrasadoCentavos } = projecao
  // Idle days leave before the cut, so they don't use up the limit. With 90 days projected and 60
  // of them moving, the table gets 45 rows, the closing note says 45 of 60, and linhas is 45.
  const comMovimento = pontos.filter(dia => dia.entradasCentavos || dia.saidasCentavos)
  const dias = comMovimento.slice(0, DIAS_NO_PAPEL)
  // Used in both the highlight and the warning, and only when there is a day of shortage.
  const faltam = `faltam ${dinheiroDoPapel(projecao.faltaNoApertoCentavos)}`
  // The middle highlight has two forms: the day of shortage with the missing amount or, without
  // one, the lowest balance, dated when menorSaldoEm is known.
  const piorDia = diaDoAperto
    ? { rotulo: 'Dia do aperto', valor: dataDoPapel(diaDoAperto), apoio: faltam }
    : {
        rotulo: 'Menor saldo',
        valor: dinheiroDoPapel(projecao.menorSaldoCentavos),
        apoio: menorSaldoEm && `em ${dataDoPapel(menorSaldoEm)}`,
      }
  // Blocks whose condition fails stay in the list as false or null and are filtered out before the
  // join. The table section is unconditional and prints its own message when no day moves.
  const blocos = [
    notaDosAvisos(dados.graves),
    diaDoAperto &&
      notaDoPapel(
        `<b>O caixa fica negativo em ${dataDoPapel(diaDoAperto)}</b> — ${faltam}. Antecipar recebimento ou reprogramar pagamento adiável resolve ANTES do aperto; depois, vira juros. ${faltaContar(dados.mesesDosContratos, diaDoAperto)}`,
        'atencao',
      ),
    (aReceberAtrasadoCentavos > 0 || aPagarAtrasadoCentavos > 0) &&
      notaDoPapel(
        `Já atrasado: ${dinheiroDoPapel(aReceberAtrasadoCentavos)} a receber · ${dinheiroDoPapel(aPagarAtrasadoCentavos)} a pagar — a projeção considera o atraso típico de cada cliente.`,
      ),
    secaoDoPapel('Dias com movimento previsto', tabelaDeRegistros(COLUNAS, dias, 'Nenhum movimento previsto.')),
    comMovimento.length > dias.length &&
      notaDoPapel(
        `Mostrando os primeiros ${dias.length} dias com movimento (de ${comMovimento.length}). O detalhe completo vive na tela.`,
      ),
  ]
  // The period shown comes from pontos, not from dias, so it covers the whole projection even when
  // the table stops earlier.
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-fluxo-caixa',
    titulo: 'Fluxo de Caixa · Projeção',
    tituloJanela: 'Fluxo de Caixa — relatório',
    identificacao: daPrimeiraAUltima(pontos.map(({ data }) => dataDoPapel(data))),
    rodape: 'Projeção — muda quando os lançamentos mudam',
    destaques: [
      { rotulo: 'Saldo inicial', valor: dinheiroDoPapel(projecao.saldoInicialCentavos) },
      piorDia,
      { rotulo: 'Saldo ao fim do período', valor: dinheiroDoPapel(projecao.saldoFinalCentavos) },
    ],
    corpo: blocos.filter(Boolean).join(''),
    linhas: dias.length,
  })
}
