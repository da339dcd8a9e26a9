/*
 * Lays out the adherence report as a landscape document: four headline figures, the line of
 * filters, one table row per LinhaDeAderencia and a closing note. The figures arrive already
 * computed in linhas and totais; here they are only formatted, apart from the night totals, which
 * are added up on the spot. The table and the sentence about the monthly target are prepared
 * first, then montarPapel receives the finished pieces and returns the whole document as a string.
 */
import { diaBr, diaEMes, mesBr } from '@/data/calendario/textos'
import { densidadePelasLinhas, destaquesDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { comApoio, linhaDosFiltros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { type AderenciaDoBaseamento, type LinhaDeAderencia, textoDoRisco } from '../aderencia'
import { emPct, NOME_DO_VEREDITO, type NomesDosLugares, nomeDaRonda, vereditoDaLinha } from '../textosDaAderencia'
import { formatarMinutos } from '../vereditoDaJanela'

interface PapelDaAderencia
  extends Pick<AderenciaDoBaseamento, 'periodo' | 'linhas' | 'totais' | 'mesDoRisco' | 'motivoSemRisco'> {
  marca: MarcaDoPapel
  filtros: string
  nomes: NomesDosLugares
}

/** Quanto cada ponto base ficou coberto num período, para quem cobra o contrato. */
export function relatorioDeAderencia(pedido: PapelDaAderencia): string {
  const { periodo, linhas, totais, mesDoRisco, motivoSemRisco, marca, filtros, nomes } = pedido
  const dias = `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`
  // One of the two sentences closes the note at the foot. When mesDoRisco is empty, motivoSemRisco
  // has to be filled, without a final full stop, because it is interpolated just before one.
  const risco = mesDoRisco
    ? `A meta do mês é a de ${mesBr(mesDoRisco)}, projetada pelo ritmo das últimas noites.`
    : `Sem a meta do mês: ${motivoSemRisco}.`
  // Cells return markup, not plain text, which is why one below can use a non-breaking space
  // entity and another escapes its text. The last argument is the sentence for a period without
  // rows.
  const tabela = tabelaDeRegistros<LinhaDeAderencia>(
    [
      {
        cabecalho: 'Ronda e janela',
        largura: '19%',
        celula: linha =>
          comApoio(nomeDaRonda(linha), `${linha.inicio}–${linha.fim}${linha.horarioVariou ? ' · horário mudou' : ''}`),
      },
      {
        cabecalho: 'Cliente e posto',
        largura: '17%',
        celula: ({ clienteId, postoId }) => comApoio(nomes.cliente(clienteId), nomes.posto(postoId)),
      },
      {
        cabecalho: 'Meta',
        alinhamento: 'direita',
        // The asterisk marks a target that changed during the period; the closing note explains
        // it, so the two must change together.
        celula: ({ metaPct, metaVariou }) => `${emPct(metaPct)}${metaVariou ? '*' : ''}`,
      },
      { cabecalho: 'Exigido', alinhamento: 'direita', celula: ({ exigidoMin }) => formatarMinutos(exigidoMin) },
      { cabecalho: 'No ponto', alinhamento: 'direita', celula: ({ noPonto }) => formatarMinutos(noPonto) },
      {
        cabecalho: '%',
        alinhamento: 'direita',
        celula: linha => comApoio(emPct(linha.pct), NOME_DO_VEREDITO[vereditoDaLinha(linha)]),
      },
      {
        cabecalho: 'Noites',
        alinhamento: 'direita',
        // The denominator is the sum of the two counts, not the days of the period: 18 met and 2
        // missed print as 18/20.
        celula: ({ cumpridas, descumpridas }) => `${cumpridas}/${cumpridas + descumpridas}`,
      },
      { cabecalho: 'Descoberto', alinhamento: 'direita', celula: ({ descoberto }) => formatarMinutos(descoberto) },
      {
        cabecalho: 'Sem justificativa',
        alinhamento: 'direita',
        celula: ({ excecoesSemJustificativa }) => String(excecoesSemJustificativa),
      },
      {
        cabecalho: 'Semanas',
        // The entity keeps a week's date and its percentage on the same line in a narrow column.
        // An empty trend joins to an empty string, and the dash takes its place.
        celula: ({ tendencia }) =>
          tendencia.map(({ inicio, pct }) => `${diaEMes(inicio)}&nbsp;${emPct(pct)}`).join(' · ') || '—',
      },
      {
        cabecalho: 'Meta do mês',
        largura: '13%',
        // No risk for the row gives a dash; otherwise the text is escaped here because the cell is
        // taken as markup.
        celula: ({ risco: doMes }) => (doMes ? escaparHtml(textoDoRisco(doMes).texto) : '—'),
      },
    ],
    linhas,
    'Nenhum ponto base neste período.',
  )
  // The density is asked for twice the number of rows, since several cells carry a second text
  // under the main one: 30 rows are sized as 60 lines.
  return montarPapel({
    relatorio: 'relatorio-aderencia',
    marca,
    titulo: 'Aderência das rondas',
    identificacao: dias,
    orientacao: 'paisagem',
    densidade: densidadePelasLinhas(linhas.length * 2),
    corpo: [
      destaquesDoPapel([
        {
          rotulo: 'Tempo no ponto',
          valor: emPct(totais.pct),
          apoio: `${formatarMinutos(totais.noPonto)} de ${formatarMinutos(totais.minutosJanela)}`,
        },
        {
          rotulo: 'Exigido',
          valor: formatarMinutos(totais.exigidoMin),
          apoio: `${formatarMinutos(totais.noPontoComMeta)} feitos`,
        },
        { rotulo: 'Noites cumpridas', valor: `${totais.cumpridas} de ${totais.cumpridas + totais.descumpridas}` },
        { rotulo: 'Exceções sem justificativa', valor: String(totais.excecoesSemJustificativa) },
      ]),
      linhaDosFiltros(filtros),
      secaoDoPapel('', tabela),
      notaDoPapel(
        escaparHtml(
          `Cada noite é julgada pela regra que valia nela; com *, a meta mudou no período. O tempo sem sinal não conta como cumprido. ${risco}`,
        ),
      ),
    ].join(''),
    tituloJanela: `Aderência das rondas — ${dias}`,
  })
}
