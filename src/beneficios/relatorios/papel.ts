/*
 * Builds the printable version of a benefit report as HTML blocks: highlights, the filters used,
 * warnings and the table with its total. Text from the report is escaped before it enters the
 * markup built here, and the number of rows and columns sets density, repeated header, letter size
 * and orientation.
 */
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { densidadePelasLinhas, destaquesDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { destaquesEscritos, ehNumerica, formatarValor, linhaDoTotal } from './saidas'
import type { LinhaDoRelatorio, RelatorioDeBeneficio } from './tipos'

/**
 * Applied only above eight columns, together with landscape: a report with 8 stays in the normal
 * layout, one with 9 changes.
 */
const LETRA_MENOR =
  'table.dados,table.dados th,table.dados td{font-size:8.5px}table.dados th,table.dados td{padding:3px 4px}'

function tabela(relatorio: RelatorioDeBeneficio): string {
  // An empty report prints its own message in place of the table, and so has no total row.
  if (!relatorio.linhas.length) return notaDoPapel(escaparHtml(relatorio.vazio), 'neutro')
  const colunas = relatorio.colunas.map(
    (coluna): ColunaDeRegistros<LinhaDoRelatorio> => ({
      cabecalho: coluna.titulo,
      alinhamento: ehNumerica(coluna) ? 'direita' : undefined,
      // The space after R$ becomes a non-breaking one, so a narrow cell can't leave the symbol on
      // one line and the amount on the next.
      celula: linha => escaparHtml(formatarValor(linha[coluna.chave], coluna.tipo).replaceAll('R$ ', 'R$\u00a0')),
    }),
  )
  return tabelaDeRegistros(colunas, relatorio.linhas, relatorio.vazio, linhaDoTotal(relatorio))
}

interface Impressao {
  marca: MarcaDoPapel
  recorte: string
  agora: number
}

export function papelDosBeneficios(relatorio: RelatorioDeBeneficio, { marca, recorte, agora }: Impressao): Papel {
  const { titulo, avisos, linhas, colunas } = relatorio
  return {
    relatorio: 'relatorio-beneficios',
    titulo,
    tituloJanela: titulo,
    identificacao: diaBr(agora),
    marca,
    corpo: [
      destaquesDoPapel(destaquesEscritos(relatorio).slice(0, 4)),
      secaoDoPapel('Recorte', `<p>${escaparHtml(recorte)}</p>`),
      avisos.length ? notaDoPapel(avisos.map(aviso => escaparHtml(aviso)).join('<br>'), 'atencao') : '',
      tabela(relatorio),
    ].join(''),
    rodape: `Gerado em ${dataHoraBrAs(agora)} pelo sistema — valores em reais; o total é a soma das linhas.`,
    densidade: densidadePelasLinhas(linhas.length),
    repetirTopo: linhas.length > 25,
    ...(colunas.length > 8 && { estiloExtra: LETRA_MENOR, orientacao: 'paisagem' }),
  }
}
