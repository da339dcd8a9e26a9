/*
 * Builds the printed approvals report as HTML, from highlights and filters down to the groups and
 * the full table. Figures, groups and labels come from the same functions the screen uses, so
 * paper and screen agree for the same list. Each piece returns text, which is joined into the body
 * and handed to `montarPapel` with the brand and page settings.
 */
import { nomeDoRelogio } from '@/data/calendario/fuso'
import { densidadePelasLinhas, destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { agoraNoPapel, diaDaGeracao } from '@/data/papel/papelFinanceiro'
import { comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import {
  asMaisNovasPrimeiro,
  dataEHoraDaDecisao,
  destaquesDasDecisoes,
  EIXOS,
  formatarEspera,
  GRUPOS_DO_RESUMO,
  gruposPor,
  resumoDasDecisoes,
  valorDaDecisao,
} from './decisoes'
import type { DecisaoDeAprovacao } from './tipos'

interface Relatorio {
  decisoes: readonly DecisaoDeAprovacao[]
  recorte: string
  marca: MarcaDoPapel
  nomeDaEmpresa: (id: string) => string
}

/**
 * Above this count the report asks for the top to be repeated: 25 decisions do not, 26 do.
 */
const DECISOES_NUMA_FOLHA = 25
const SEM_DECISOES = 'Nenhuma decisão neste recorte.'

/**
 * Needs at least one decision, because the percentages divide by the length of the list; the
 * caller skips these sections when it is empty.
 */
const secoesDosGrupos = (decisoes: Relatorio['decisoes']) =>
  GRUPOS_DO_RESUMO.map(([eixo, titulo]) =>
    secaoDoPapel(
      titulo,
      tabelaDeRegistros<ReturnType<typeof gruposPor>[number]>(
        [
          { cabecalho: '', celula: ({ rotulo }) => escaparHtml(rotulo) },
          { cabecalho: 'Decisões', alinhamento: 'direita', celula: ({ quantidade }) => String(quantidade) },
          {
            cabecalho: '%',
            alinhamento: 'direita',
            // Each share is rounded on its own, so a column may not add up to 100: three equal
            // groups show 33% each.
            celula: g => `${Math.round((g.quantidade / decisoes.length) * 100)}%`,
          },
          { cabecalho: 'Valor', alinhamento: 'direita', celula: ({ valorCentavos }) => dinheiroDoPapel(valorCentavos) },
        ],
        gruposPor(decisoes, eixo),
        SEM_DECISOES,
      ),
    ),
  ).join('')

/**
 * Typed text such as the reason is escaped before it enters the HTML. The space in the amount
 * becomes a non-breaking one so that the value does not split across lines in a narrow column.
 * Sorting again here makes the order independent of the caller.
 */
const tabelaDasDecisoes = ({ decisoes, nomeDaEmpresa }: Relatorio) =>
  tabelaDeRegistros<DecisaoDeAprovacao>(
    [
      { cabecalho: 'Data e hora', celula: dataEHoraDaDecisao },
      { cabecalho: 'Tipo', celula: d => escaparHtml(EIXOS.tipo(d).nome) },
      { cabecalho: 'Pedido', celula: d => comApoio(d.titulo, d.contraparte, nomeDaEmpresa(d.empresaId)) },
      { cabecalho: 'Valor', alinhamento: 'direita', celula: d => valorDaDecisao(d).replace(' ', '\u00a0') },
      { cabecalho: 'Decisão', celula: d => escaparHtml(EIXOS.decisao(d).nome) },
      { cabecalho: 'Quem', celula: d => escaparHtml(EIXOS.pessoa(d).nome) },
      { cabecalho: 'Por onde', celula: d => escaparHtml(EIXOS.canal(d).nome) },
      { cabecalho: 'Espera', celula: d => formatarEspera(d.esperaHoras) },
      { cabecalho: 'Motivo', celula: d => escaparHtml(d.motivo) },
    ],
    asMaisNovasPrimeiro(decisoes),
    SEM_DECISOES,
  )

export function papelDoRelatorioDeAprovacoes(relatorio: Relatorio): string {
  const { decisoes, recorte, marca } = relatorio
  const titulo = 'Relatório de aprovações'
  // With no decisions the highlights and the filter description still print, the groups are left
  // out and a note takes the place of the table, so an empty report says so plainly. The number of
  // decisions also sets the density of the page.
  return montarPapel({
    relatorio: 'relatorio-aprovacoes',
    titulo,
    tituloJanela: titulo,
    identificacao: diaDaGeracao(),
    marca,
    corpo: [
      destaquesDoPapel(destaquesDasDecisoes(resumoDasDecisoes(decisoes))),
      secaoDoPapel('Recorte', escaparHtml(recorte)),
      decisoes.length ? secoesDosGrupos(decisoes) : '',
      secaoDoPapel('Todas as decisões', decisoes.length ? tabelaDasDecisoes(relatorio) : notaDoPapel(SEM_DECISOES)),
    ].join(''),
    rodape: `Gerado em ${agoraNoPapel()} pelo sistema — horários de ${nomeDoRelogio()}; a hora é a do servidor no instante da decisão.`,
    densidade: densidadePelasLinhas(decisoes.length),
    repetirTopo: decisoes.length > DECISOES_NUMA_FOLHA,
    estiloExtra: 'table{font-size:8.5px}th,td{padding:3px 4px}',
  })
}
