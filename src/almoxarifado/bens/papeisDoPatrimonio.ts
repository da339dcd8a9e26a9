/*
 * Builds two printable papers as HTML strings and opens them: the position of a list of goods,
 * grouped with totals, and the sheet of a single one with its history. Each paper has a
 * pure-looking builder that joins highlights, a note of alerts and table sections into one body
 * for `montarPapel`, and an opener that hands the result to `abrirPapel`. Alerts and ages count
 * from the `ctx.agoraMs` the caller gives, so they agree within a paper; the clock is read only
 * for the issue time in the footer. The openers return a sentence to show when something fails, or
 * null.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import {
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, letraMiuda, linhaDoRegistro } from '@/data/papel/tabelaDeRegistros'
import type { Ativo, EventoDoAtivo } from '../tipos'
import { alertasDoAtivo, type ContextoDosAlertas } from './alertas'
import { diasDesde } from './diasDoBem'
import { eventosEfetivos } from './historico'
import {
  type AgrupamentoDosBens,
  agruparAtivos,
  type GrupoDeBens,
  type NomesDosGrupos,
  type ResumoDoPatrimonio,
  resumoDoPatrimonio,
} from './resumoDoPatrimonio'
import {
  rotuloDoMotivoDaBaixa,
  rotulosDaPosse,
  rotulosDosEstadosDoAtivo,
  rotulosDosEventosDoAtivo,
} from './vocabulario'

const TRACO = '—'
/**
 * Escapes its text itself, so callers pass it raw; text already escaped would show its entities.
 */
const fraco = (texto: string): string => `<span style="color:#64748b">${escaparHtml(texto)}</span>`
const juntos = (...textos: (string | undefined)[]): string => textos.filter(Boolean).join(' ')
const rotuloDoEstado = ({ estado = 'disponivel' }: Ativo): string => rotulosDosEstadosDoAtivo[estado]

interface Emissao {
  marca: MarcaDoPapel
  ctx: ContextoDosAlertas
  /** A que se abriu no clique; sem ela, o papel abre a sua. */
  janela?: Window | null
}

// A posição do patrimônio

const MAXIMO_NA_NOTA = 12

/**
 * Finds the goods with at least one serious alert and returns both the note that cites them and
 * the set of their ids, which the sections later use to tint rows.
 */
function notaDosGraves(ativos: readonly Ativo[], ctx: ContextoDosAlertas): { nota: string; graves: Set<string> } {
  const comGrave = ativos.flatMap(({ id, patrimonio, ...resto }) => {
    const alertas = alertasDoAtivo({ id, patrimonio, ...resto }, ctx.agoraMs, ctx)
    // `some` being true proves the list is not empty, so index 0 exists. The text cited is that of
    // the first alert in the order `alertasDoAtivo` gives.
    return alertas.some(({ nivel }) => nivel === 'grave') ? [{ id, texto: `${patrimonio} (${alertas[0]!.texto})` }] : []
  })
  // The note cites at most twelve: with 15 serious goods it names 12 and ends in "… e mais 3.";
  // with 12 or fewer, `resto` is 0 and the ending disappears.
  const citados = comGrave.slice(0, MAXIMO_NA_NOTA).map(({ texto }) => texto)
  const resto = comGrave.length - citados.length
  const nota = comGrave.length
    ? notaDoPapel(
        `${negrito(`${comGrave.length} item(ns) pedindo providência:`)} ${escaparHtml(citados.join(' · '))}${resto ? ` … e mais ${resto}.` : ''}`,
        'atencao',
      )
    : ''
  // Made from the whole list, not from `citados`, so a good left out of the note still has its row
  // tinted.
  return { nota, graves: new Set(comGrave.map(({ id }) => id)) }
}

/**
 * A function rather than a constant because "Visto há" needs the reference instant. "Valor" has to
 * stay last: the group footer puts its sum under the last column.
 */
const colunasDaPosicao = (agoraMs: number): ColunaDeRegistros<Ativo>[] => [
  { cabecalho: 'Patrimônio', largura: '16%', celula: ({ patrimonio }) => negrito(patrimonio) },
  {
    cabecalho: 'Tipo / marca',
    celula: ({ categoria, marca, modelo }) => comApoio(categoria, marca && juntos(marca, modelo)),
  },
  {
    cabecalho: 'Série / nº',
    largura: '16%',
    // `||` also skips empty strings, so the first of the three with any content is shown, and the
    // dash only when none has.
    celula: ({ serie, imei, numeroLinha }) => escaparHtml(serie || imei || numeroLinha || TRACO),
  },
  { cabecalho: 'Situação', largura: '14%', celula: ativo => escaparHtml(rotuloDoEstado(ativo)) },
  {
    cabecalho: 'Visto há',
    largura: '10%',
    alinhamento: 'centro',
    // Compared with null and not by truthiness: a good seen today gives 0 and must read "0d", not
    // "nunca".
    celula({ vistoEm }) {
      const dias = diasDesde(vistoEm, agoraMs)
      return dias === null ? fraco('nunca') : `${dias}d`
    },
  },
  {
    cabecalho: 'Valor',
    largura: '13%',
    alinhamento: 'direita',
    // Zero and a missing value both show as a dash.
    celula: ({ valorAquisicaoCentavos: valor }) => (valor ? dinheiroDoPapel(valor) : fraco(TRACO)),
  },
]

function secaoDoGrupo({ grupo, itens, valorCentavos }: GrupoDeBens, i: number, graves: Set<string>, agoraMs: number) {
  const colunas = colunasDaPosicao(agoraMs)
  const linha = linhaDoRegistro(colunas)
  // The tint depends on `linhaDoRegistro` opening the row with a bare `<tr>`. If that tag gained
  // an attribute, the replacement would find nothing and the highlight would vanish without an
  // error. Only the first match changes.
  const linhas = itens.map((ativo, lugar) =>
    graves.has(ativo.id) ? linha(ativo, lugar).replace('<tr>', '<tr style="background:#fef3c7">') : linha(ativo, lugar),
  )
  // The count spans all columns but the last: with six columns, `colspan` is 5 and the sum falls
  // under "Valor".
  const pe = `<tr><td colspan="${colunas.length - 1}">${itens.length} item(ns)</td><td class="dir">${dinheiroDoPapel(valorCentavos)}</td></tr>`
  return secaoDoPapel(`${i + 1}. ${grupo}`, tabelaDoPapel(colunas, linhas, pe))
}

/**
 * A null percentage means there was nothing to measure, which is different from 0% conferred.
 */
const apoioDaConferencia = ({ pctConferido90, semConferir90 }: ResumoDoPatrimonio): string =>
  pctConferido90 === null ? 'nenhum bem ativo neste recorte' : `${semConferir90} sem conferir`

function destaquesDaPosicao(resumo: ResumoDoPatrimonio): string {
  const { total, baixados, valorTotalCentavos, comPessoa, semTermo, pctConferido90 } = resumo
  return destaquesDoPapel([
    { rotulo: 'Bens no recorte', valor: `${total}`, apoio: baixados ? `+ ${baixados} baixado(s)` : null },
    { rotulo: 'Valor de aquisição', valor: dinheiroDoPapel(valorTotalCentavos) },
    {
      rotulo: 'Com pessoas',
      valor: `${comPessoa}`,
      apoio: comPessoa ? (semTermo ? `${semTermo} sem termo assinado` : 'todos com termo') : null,
    },
    {
      rotulo: 'Conferidos (90 dias)',
      valor: pctConferido90 === null ? TRACO : `${pctConferido90}%`,
      apoio: apoioDaConferencia(resumo),
    },
  ])
}

export interface PosicaoDoPatrimonio extends Emissao {
  ativos: readonly Ativo[]
  agrupamento?: AgrupamentoDosBens
  nomes: NomesDosGrupos
  /** O que os filtros escolheram, por escrito. */
  recorte?: string
}

/**
 * The density counts each group as two extra lines: 40 goods in 3 groups weigh as 46.
 */
export function papelDaPosicao({ ativos, ctx, agrupamento = 'posse', nomes, marca, recorte }: PosicaoDoPatrimonio) {
  const resumo = resumoDoPatrimonio(ativos, ctx)
  const grupos = agruparAtivos(ativos, agrupamento, nomes)
  const { nota, graves } = notaDosGraves(ativos, ctx)
  return montarPapel({
    relatorio: 'posicao-patrimonio',
    marca,
    titulo: 'Posição do patrimônio',
    identificacao: recorte || 'Inventário completo',
    selo: { texto: `${resumo.total} bem(ns)` },
    corpo: [
      destaquesDaPosicao(resumo),
      nota,
      ...grupos.map((grupo, i) => secaoDoGrupo(grupo, i, graves, ctx.agoraMs)),
    ].join(''),
    densidade: densidadePelasLinhas(ativos.length + 2 * grupos.length),
    rodape: `Emitido em ${dataHoraBr(Date.now())}. "Visto há" é o tempo desde a última vez que alguém CONFIRMOU o bem (movimentação ou conferência) — não é a data do cadastro.`,
    tituloJanela: `Patrimônio — ${recorte || 'inventário'}`,
  })
}

/** A frase do que não deu certo, ou nulo. */
export function abrirPosicaoDoPatrimonio(posicao: PosicaoDoPatrimonio): string | null {
  const { ativos, janela } = posicao
  // The window was already opened by the click, so with nothing to print it must be closed here or
  // it would stay behind with no paper.
  if (!ativos.length) {
    janela?.close()
    return 'Nenhum bem no recorte atual.'
  }
  return abrirPapel(papelDaPosicao(posicao), 'o relatório', janela)
}

// A ficha de um bem

const DE_QUEM_E = { cliente: 'Do cliente (em nossa guarda)', locado: 'Locado de terceiro', empresa: 'Da empresa' }

/**
 * Values are gathered raw and escaped together when the rows are made, so a new line in the list
 * needs no escaping of its own.
 */
function identificacao(ativo: Ativo): string {
  const { categoria, marca, modelo, serie, imei, numeroLinha, operadora, propriedade = 'empresa' } = ativo
  const { dataAquisicao, notaFiscal, garantiaAte, condicao } = ativo
  const linhas: [string, string][] = [
    ['Tipo', categoria],
    ['Marca / modelo', juntos(marca, modelo) || TRACO],
    ['Número de série', serie || TRACO],
    ['IMEI', imei || TRACO],
    ['Linha telefônica', numeroLinha ? juntos(numeroLinha, operadora && `(${operadora})`) : TRACO],
    ['Propriedade', DE_QUEM_E[propriedade]],
    ['Aquisição', dataDoPapel(dataAquisicao) + (notaFiscal ? ` · NF ${notaFiscal}` : '')],
    ['Garantia até', dataDoPapel(garantiaAte)],
    ['Condição', condicao || 'bom'],
  ]
  return tabelaDoPapel(
    [{ cabecalho: 'Campo', largura: '32%' }, { cabecalho: 'Valor' }],
    linhas.map(([campo, valor]) => `<tr><td>${negrito(campo)}</td><td>${escaparHtml(valor)}</td></tr>`),
  )
}

/**
 * Only a write-off keeps its reason as a code with a label; for the other types the reason is
 * shown as it was written.
 */
const motivoDoEvento = ({ tipo, motivo }: EventoDoAtivo): string =>
  tipo === 'baixa' ? rotuloDoMotivoDaBaixa(motivo) : (motivo ?? '')

const COLUNAS_DA_HISTORIA: readonly ColunaDeRegistros<EventoDoAtivo>[] = [
  {
    cabecalho: 'Quando',
    largura: '18%',
    celula: ({ quando, retroativo }) => comApoio(dataHoraBr(quando), retroativo && 'registro atrasado'),
  },
  {
    cabecalho: 'O que aconteceu',
    largura: '20%',
    // A type with no label shows its raw name instead of an empty cell.
    celula: ({ tipo }) => negrito(rotulosDosEventosDoAtivo[tipo] ?? tipo),
  },
  {
    cabecalho: 'De → para',
    // An event with only one end prints that name without an arrow; with neither, a dash stands in
    // for the path.
    celula(evento) {
      const { origem, destino, valorCentavos } = evento
      const caminho = [origem?.nome, destino?.nome].filter(Boolean).join(' → ')
      return comApoio(caminho || TRACO, motivoDoEvento(evento), valorCentavos && dinheiroDoPapel(valorCentavos))
    },
  },
  {
    cabecalho: 'Quem registrou',
    largura: '20%',
    // The paper says only that a signature exists; the drawing is not printed.
    celula: ({ registradoPorNome, assinaturaDataUrl }) =>
      comApoio(registradoPorNome || TRACO, assinaturaDataUrl && 'com assinatura'),
  },
]

export interface FichaDoBem extends Emissao {
  ativo: Ativo
  /**
   * May bring events of other goods: the sheet keeps just those whose `ativoId` is this one's.
   */
  eventos: readonly EventoDoAtivo[]
}

export function papelDaFichaDoBem({ ativo, eventos, ctx, marca }: FichaDoBem): string {
  // `reverse` changes its array in place, but `filter` has already made a new one, so the caller's
  // list keeps its order.
  const historia = eventosEfetivos(eventos.filter(({ ativoId }) => ativoId === ativo.id)).reverse()
  const alertas = alertasDoAtivo(ativo, ctx.agoraMs, ctx)
  const { patrimonio, categoria, posseTipo, posseNome, vistoEm } = ativo
  const { valorAquisicaoCentavos: valor, custoManutencaoCentavos: conserto } = ativo
  const dias = diasDesde(vistoEm, ctx.agoraMs)
  // Each line is escaped before being joined with `<br/>`; escaping after the join would print the
  // tag as text.
  const linhas = alertas.map(({ nivel, texto }) => escaparHtml(`${nivel === 'grave' ? '⚠' : '•'} ${texto}`))
  // One serious alert is enough to give the whole note the attention tone.
  const grave = alertas.some(({ nivel }) => nivel === 'grave')
  // Stands in for the rows when the history is empty, spanning however many columns the table has.
  const vazia = `<tr><td colspan="${COLUNAS_DA_HISTORIA.length}">${letraMiuda('Sem movimentação registrada.')}</td></tr>`
  return montarPapel({
    relatorio: 'ficha-do-bem',
    marca,
    titulo: 'Ficha do bem',
    identificacao: patrimonio,
    selo: { texto: rotuloDoEstado(ativo) },
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Patrimônio', valor: patrimonio, apoio: categoria },
        { rotulo: 'Situação', valor: rotuloDoEstado(ativo), apoio: posseTipo && rotulosDaPosse[posseTipo] },
        {
          rotulo: 'Onde está',
          valor: posseNome || TRACO,
          apoio: dias === null ? 'nunca conferido' : `visto há ${dias} dia(s)`,
        },
        {
          rotulo: 'Valor',
          valor: valor ? dinheiroDoPapel(valor) : TRACO,
          apoio: conserto ? `manutenção: ${dinheiroDoPapel(conserto)}` : null,
        },
      ]),
      linhas.length ? notaDoPapel(linhas.join('<br/>'), grave ? 'atencao' : 'neutro') : '',
      secaoDoPapel('Identificação', identificacao(ativo)),
      secaoDoPapel(
        'Linha do tempo',
        tabelaDoPapel(
          COLUNAS_DA_HISTORIA,
          historia.length ? historia.map(linhaDoRegistro(COLUNAS_DA_HISTORIA)) : [vazia],
        ),
      ),
    ].join(''),
    densidade: densidadePelasLinhas(historia.length + 12),
    rodape: `Emitido em ${dataHoraBr(Date.now())}. A linha do tempo é imutável: correções entram como ESTORNO, e o registro original continua visível.`,
    tituloJanela: `Ficha — ${patrimonio}`,
  })
}

/**
 * Needs no check for emptiness: a good without events still has a sheet, with the placeholder row
 * in its timeline.
 */
export const abrirFichaDoBem = (ficha: FichaDoBem): string | null =>
  abrirPapel(papelDaFichaDoBem(ficha), 'a ficha', ficha.janela)
