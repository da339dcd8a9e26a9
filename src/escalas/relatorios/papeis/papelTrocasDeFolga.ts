/*
 * Builds the report of day-off swaps, which come in two kinds: exchanges between two people and
 * days changed for a single person. The kinds have different fields, so each has its own column
 * table and section, while the highlights on top are drawn from both lists. The page setup and the
 * filter line are left to papelDoRelatorio.
 */
import { diaBr } from '@/data/calendario/textos'
import { destaquesDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { type ColunaDeRegistros, comApoio, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { destaquesDasTrocas, diasDaTroca, emData, explicarTroca, lancouJaValendo, oQueMudou } from '../textos'
import type { DiaTrocado, LinhaDeTroca } from '../trocasEDiasTrocados'
import { type PedidoDoRelatorio, papelDoRelatorio } from './relatorio'

/**
 * Dia receives diasDaTroca directly, so that function has to return a finished cell, just as
 * comApoio does for the other columns.
 */
const DAS_TROCAS: ColunaDeRegistros<LinhaDeTroca>[] = [
  { cabecalho: 'Dia', largura: '10%', celula: diasDaTroca },
  { cabecalho: 'Tipo', largura: '8%', celula: troca => comApoio(troca.tipoRotulo) },
  {
    cabecalho: 'Quem passou → quem assumiu',
    largura: '26%',
    celula: troca => comApoio(`${troca.aNome} → ${troca.bNome}`, explicarTroca(troca), troca.postoNome),
  },
  {
    cabecalho: 'Motivo',
    // The support lines are independent: a swap that needed a release and was later undone shows
    // both under its reason. A missing liberadaPor or desfeitaPor passes its empty value on to
    // comApoio.
    celula: ({ motivo, liberadaPor, desfeitaPor }) =>
      comApoio(
        motivo || '—',
        liberadaPor && `Trava liberada por ${liberadaPor.nome}: ${liberadaPor.motivo}`,
        desfeitaPor && `Desfeita por ${desfeitaPor.nome}${emData(desfeitaPor.em)}: ${desfeitaPor.motivo}`,
      ),
  },
  { cabecalho: 'Lançada por', largura: '12%', celula: troca => comApoio(troca.lancadaPor, diaBr(troca.lancadaEm)) },
  {
    cabecalho: 'Autorizada por',
    largura: '12%',
    // When the swap was entered already in force, a fixed phrase takes the place of the
    // authorisation date under the name.
    celula: troca =>
      comApoio(troca.autorizadaPor, lancouJaValendo(troca) ? 'lançou já valendo' : diaBr(troca.autorizadaEm)),
  },
  { cabecalho: 'Situação', largura: '9%', celula: troca => comApoio(troca.estadoRotulo) },
]

/**
 * There is no column for a reason here, in line with the note at the foot of the report.
 */
const DOS_DIAS: ColunaDeRegistros<DiaTrocado>[] = [
  { cabecalho: 'Dia', largura: '9%', celula: dia => diaBr(dia.data) },
  { cabecalho: 'Pessoa', largura: '26%', celula: dia => comApoio(dia.nome) },
  { cabecalho: 'Posto', largura: '25%', celula: dia => comApoio(dia.postoNome) },
  { cabecalho: 'O que mudou', largura: '17%', celula: oQueMudou },
  { cabecalho: 'Quem trocou', celula: dia => comApoio(dia.porNome, diaBr(dia.em)) },
]

/**
 * The whole pedido can be handed on, because papelDoRelatorio picks out only brand, period and
 * filters. An empty list still prints its section, with its own sentence.
 */
export function papelTrocasDeFolga(
  pedido: PedidoDoRelatorio & { trocas: readonly LinhaDeTroca[]; dias: readonly DiaTrocado[] },
): Papel {
  const { trocas, dias } = pedido
  return papelDoRelatorio('escala-trocas-folga', 'Trocas de folga', pedido, [
    destaquesDoPapel(destaquesDasTrocas(trocas, dias)),
    secaoDoPapel(
      'Trocas entre duas pessoas',
      tabelaDeRegistros(DAS_TROCAS, trocas, 'Nenhuma troca entre duas pessoas neste período.'),
    ),
    secaoDoPapel('Dias trocados de uma pessoa', tabelaDeRegistros(DOS_DIAS, dias, 'Nenhum dia trocado neste período.')),
    letraMiuda(
      'A troca entra pelo dia da troca. O dia trocado de uma pessoa não pede motivo na escala: o registro é quem trocou e quando.',
    ),
  ])
}
