/*
 * Builds the report of emergency releases from rows that arrive already prepared. The column table
 * decides how a row becomes cells, and papelLiberacoes places it between the highlights and a
 * closing note before papelDoRelatorio wraps it all with brand, period and filters.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { destaquesDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { textoEscapadoEmHtml } from '@/data/papel/html'
import { type ColunaDeRegistros, comApoio, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { LinhaDeLiberacao } from '../liberacoesDoPeriodo'
import { destaquesDasLiberacoes, emData, ROTULOS_DAS_LIBERACOES, validadeEmTexto } from '../textos'
import { type PedidoDoRelatorio, papelDoRelatorio } from './relatorio'

const COLUNAS: ColunaDeRegistros<LinhaDeLiberacao>[] = [
  { cabecalho: 'Ligada em', largura: '10%', celula: l => dataHoraBr(l.criadaEm) },
  {
    cabecalho: 'Trava liberada',
    largura: '22%',
    // This cell is raw HTML, so the rules are escaped here before the small print is appended.
    // With no ignored rules the && hands letraMiuda the number 0 instead of a text.
    celula: ({ regras, ignoradas }) =>
      textoEscapadoEmHtml(regras.join('\n') || '—') +
      letraMiuda(ignoradas.length && `Ignorada pelo sistema (não se libera): ${ignoradas.join(', ')}`),
  },
  { cabecalho: 'Onde vale', largura: '16%', celula: l => comApoio(l.onde) },
  { cabecalho: 'Motivo', celula: l => comApoio(l.motivo || '—') },
  { cabecalho: 'Quem liberou', largura: '13%', celula: l => comApoio(l.porNome || '—') },
  { cabecalho: 'Vale até', largura: '10%', celula: l => comApoio(dataHoraBr(l.valeAte), validadeEmTexto(l)) },
  {
    cabecalho: 'Situação',
    largura: '10%',
    celula: l => comApoio(ROTULOS_DAS_LIBERACOES[l.situacao], emData(l.desligadaEm)),
  },
]

/**
 * The highlights and the table read the same pedido.linhas, so the figures on top and the rows
 * below describe one set. An empty set still prints, with the sentence given to the table.
 */
export const papelLiberacoes = (pedido: PedidoDoRelatorio & { linhas: readonly LinhaDeLiberacao[] }): Papel =>
  papelDoRelatorio('escala-liberacoes', 'Liberações de emergência', pedido, [
    destaquesDoPapel(destaquesDasLiberacoes(pedido.linhas)),
    secaoDoPapel(
      'Liberações',
      tabelaDeRegistros(COLUNAS, pedido.linhas, 'Nenhuma liberação de emergência neste período.'),
    ),
    letraMiuda(
      'A liberação vale até o prazo e a trava volta sozinha. Menor de 18 e afastamento médico não se liberam.',
    ),
  ])
