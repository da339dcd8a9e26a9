/*
 * Turns the checklists of a period into one printable document. Photos take two steps:
 * fotosDoPeriodo names the ones to show, and papelDoPeriodo receives them already loaded, as a map
 * from photo to image source. papelDoPeriodo grades each checklist while resumoDoPeriodo adds up
 * the totals, then joins the sections in printing order and hands the text to montarPapel. A table
 * or photo section with nothing to show returns an empty string, so it leaves no heading behind.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { IndicadoresDasAcoes } from '../acoes'
import { type ExecucaoLida, notaDaExecucao } from '../checklistMotor'
import { resumoDoPeriodo } from '../resumos'
import { anelDoPapel } from './checklistDocumento'

/**
 * The cap applies after duplicates are removed, so a photo shared by several failures takes one
 * place. Photos keep the order of the executions, and those past the 150th are dropped.
 */
const MAXIMO_DE_FOTOS = 150

/** A primeira foto de cada resposta que falhou: é o que cabe num papel de um período inteiro. */
export const fotosDoPeriodo = (execucoes: readonly ExecucaoLida[]): string[] =>
  [
    ...new Set(
      execucoes.flatMap(({ itens }) =>
        itens.flatMap(({ resultado, fotos }) => (resultado === 'nao-conforme' && fotos[0] ? [fotos[0]] : [])),
      ),
    ),
  ].slice(0, MAXIMO_DE_FOTOS)

/**
 * Grey stands for no grade and must be tested first, since null has no place on the scale. Then 90
 * is green, 89 takes corDoMeio and 59 is red.
 */
const anelDoRelatorio = (pct: number | null, corDoMeio: string): string =>
  anelDoPapel(pct, pct === null ? '#475569' : pct >= 90 ? '#059669' : pct >= 60 ? corDoMeio : '#dc2626', 64)

const porCento = (pct: number | null): string => (pct === null ? '—' : `${pct}%`)

/** As primeiras colunas são textos; as outras, números. */
function tabela(
  titulo: string,
  cabecalhos: readonly string[],
  linhas: readonly (string | number)[][],
  textos = 1,
): string {
  if (!linhas.length) return ''
  const colunas = cabecalhos.map((cabecalho, i) => ({
    cabecalho,
    ...(i >= textos && { alinhamento: 'direita' as const }),
  }))
  // Escaping happens here, so callers pass plain text; text escaped beforehand would show its
  // codes on the page. The index test must match the one used for the headings, or titles and
  // values would align differently.
  const celula = (valor: string | number, i: number) =>
    `<td${i >= textos ? ' class="dir"' : ''}>${escaparHtml(valor)}</td>`
  return secaoDoPapel(
    titulo,
    tabelaDoPapel(
      colunas,
      linhas.map(valores => `<tr>${valores.map(celula).join('')}</tr>`),
    ),
  )
}

interface Entrada {
  periodo: Periodo
  execucoes: readonly ExecucaoLida[]
  correcoes: IndicadoresDasAcoes
  /**
   * Keyed by the same strings that fotosDoPeriodo returns. A null or absent entry leaves the
   * failure out of the photo section, not out of the numbers.
   */
  fotos: Readonly<Record<string, string | null>>
  marca: MarcaDoPapel
  layout?: DesenhoDoLayout | null
}

/**
 * Looks at the first photo of each failed answer, the same choice fotosDoPeriodo makes. The two
 * must stay in step, or the map may hold no entry for the photo wanted here. Duplicates are kept:
 * two failures sharing a photo get a figure each, with their own captions.
 */
function atencaoDoPeriodo({ execucoes, fotos }: Entrada): string {
  const falhas = execucoes.flatMap(({ itens, data, postoNome, clienteNome, checklistNome }) =>
    itens
      .filter(({ resultado, fotos: suas }) => resultado === 'nao-conforme' && suas[0] && fotos[suas[0]])
      .map(item => ({
        item,
        onde: [diaBr(data), postoNome || clienteNome, checklistNome].filter(Boolean).join(' · '),
      })),
  )
  const figuras = falhas.map(
    ({ item, onde }) =>
      `<figure><img src="${escaparHtml(fotos[item.fotos[0]!])}" alt=""/><figcaption><b>${escaparHtml(item.nome)}</b><br/>${escaparHtml(onde)}</figcaption></figure>`,
  )
  return figuras.length ? secaoDoPapel('O que pediu atenção', `<div class="pr-fotos">${figuras.join('')}</div>`) : ''
}

const ESTILO = `
.pr-nota{display:flex;gap:4mm;align-items:center;margin-bottom:4mm}
.pr-fotos{display:grid;grid-template-columns:repeat(4,1fr);gap:3mm}
.pr-fotos figure{margin:0;break-inside:avoid;font-size:.8em}
.pr-fotos img{width:100%;height:32mm;object-fit:cover;border-radius:1mm}
`

/** Os checklists de um período num papel: a nota, os locais, os dias e o que mais falhou. */
export function papelDoPeriodo(entrada: Entrada): string {
  const { periodo, execucoes, correcoes, marca, layout } = entrada
  // Filled while resumoDoPeriodo runs and read later by the Registros table, so no checklist is
  // graded twice. The key is the execution object itself: a copy of it would not be found and
  // would print as '—'.
  const pcts = new Map<ExecucaoLida, number | null>()
  const resumo = resumoDoPeriodo(execucoes, execucao => {
    const nota = notaDaExecucao(execucao)
    pcts.set(execucao, nota.pct)
    return nota
  })
  const cor = marca.cor || '#b45309'
  // An empty period still prints the highlights, the ring and a closing notice, while the tables
  // vanish for lack of rows. Registros passes 4 as textos, so only its last column aligns right.
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Checklists', valor: String(resumo.execucoes) },
      { rotulo: 'Pediram atenção', valor: String(resumo.comAtencao) },
      { rotulo: 'Reprovados', valor: String(resumo.reprovados), apoio: 'por item crítico' },
      {
        rotulo: 'Correções abertas',
        valor: String(correcoes.abertas),
        apoio: correcoes.atrasadas ? `${correcoes.atrasadas} com atraso` : null,
      },
    ]),
    `<div class="pr-nota">${anelDoRelatorio(resumo.pctMedio, cor)}<div><b>Conformidade do período</b><div>${correcoes.pctNoPrazo === null ? '' : `${correcoes.pctNoPrazo}% das correções feitas no prazo`}</div></div></div>`,
    tabela(
      'Por local',
      ['Local', 'Checklists', 'Reprovados', 'Conformidade'],
      resumo.porLocal.map(({ local, execucoes: n, reprovados, pct }) => [local, n, reprovados, porCento(pct)]),
    ),
    tabela(
      'O que mais falha',
      ['Item', 'Falhas', 'Conferências'],
      resumo.itensQueMaisFalham.map(({ nome, falhas, vezes }) => [nome, falhas, vezes]),
    ),
    tabela(
      'Por dia',
      ['Dia', 'Checklists', 'Conformidade'],
      resumo.porDia.map(({ data, execucoes: n, pct }) => [diaBr(data), n, porCento(pct)]),
    ),
    atencaoDoPeriodo(entrada),
    tabela(
      'Registros',
      ['Checklist', 'Dia', 'Local', 'Feito por', 'Nota'],
      execucoes.map(execucao => [
        execucao.checklistNome,
        diaBr(execucao.data),
        execucao.postoNome || execucao.clienteNome || '—',
        execucao.funcionarioNome || '—',
        porCento(pcts.get(execucao) ?? null),
      ]),
      4,
    ),
    execucoes.length ? '' : notaDoPapel('Nenhum checklist feito neste período.'),
  ]
  // A null layout is passed on as a value, while an undefined one leaves the key out altogether.
  return montarPapel({
    relatorio: 'relatorio-checklist',
    ...(layout !== undefined && { layout }),
    marca,
    titulo: 'Checklists do período',
    identificacao: `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`,
    corpo: corpo.join(''),
    densidade: 'compacta',
    estiloExtra: ESTILO,
  })
}
