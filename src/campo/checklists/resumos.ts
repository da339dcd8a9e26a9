/*
 * Puts graded checklists into words and adds them up over a period. For one execution, small
 * functions each return a finished sentence, or an empty string when there is nothing to say;
 * resumoDaExecucao calls them in reading order with one shared grade and drops the blanks. For a
 * period, resumoDoPeriodo goes over the executions once, gathers points in maps by place, day and
 * item, and only then works out percentages and order. Nothing is kept between calls.
 */
import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante, paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { minutosEntre } from '@/data/mapa/posicao'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { compararTexto, emLista } from '@/data/texto/basico'
import { porcentagem } from '@/data/texto/numeros'
import { type ExecucaoLida, type NotaDoChecklist, notaDaExecucao, type PresencaNoLocal } from './checklistMotor'

/**
 * A percentage is null, not zero, when nothing in its group was graded. porDia holds just the days
 * that had an execution, so an idle day is absent.
 */
export interface ResumoDoPeriodo {
  execucoes: number
  pctMedio: number | null
  reprovados: number
  comAtencao: number
  itensQueMaisFalham: { nome: string; falhas: number; vezes: number }[]
  porLocal: { local: string; pct: number | null; execucoes: number; reprovados: number }[]
  porDia: { data: Dia; pct: number | null; execucoes: number }[]
}

const entreAspas = (nome: string): string => `"${nome}"`

/** "12 min", "1h05"; "" quando falta uma das pontas. */
export const duracaoEntre = (inicio: unknown, fim: unknown): string =>
  paraMs(inicio) === null || paraMs(fim) === null ? '' : formatarMinutosDoRastro(Math.max(1, minutosEntre(inicio, fim)))

// A abertura

const DIA_POR_EXTENSO = new Intl.DateTimeFormat('pt-BR', {
  weekday: 'long',
  day: 'numeric',
  month: 'long',
  timeZone: FUSO_DO_NEGOCIO,
})

/**
 * Each number is the hour at which the part ends, itself excluded: 11 is 'manhã', 12 is 'tarde'.
 * The search takes the first match, so the rows must stay in ascending order.
 */
const PARTES_DO_DIA = [
  [5, 'madrugada'],
  [12, 'manhã'],
  [18, 'tarde'],
  [24, 'noite'],
] as const

function quando(em: string): string {
  const ms = paraMs(em)
  if (ms === null) return 'No dia registrado'
  const { hora } = partesNoFuso(ms)
  // The last bound, 24, is above every hour of the day, so a row is found and the non-null mark
  // holds.
  const parte = PARTES_DO_DIA.find(([ate]) => hora < ate)![1]
  return `Na ${parte} de ${DIA_POR_EXTENSO.format(ms)}, às ${horaDoInstante(em)}`
}

/**
 * The leading space belongs to the text, so the sentence closes up neatly when there is no place.
 */
const onde = ({ postoNome, clienteNome }: ExecucaoLida): string =>
  postoNome ? ` no posto ${postoNome}` : clienteNome ? ` em ${clienteNome}` : ''

function abertura(execucao: ExecucaoLida): string {
  const { em, inicioEm, funcionarioNome, checklistNome } = execucao
  // Empty when either instant cannot be read, and the ', em …' fragment then disappears with it.
  // Less than a minute is written as one minute.
  const duracao = duracaoEntre(inicioEm, em)
  const quem = funcionarioNome || 'a equipe'
  return `${quando(em)}, ${quem} concluiu o checklist ${entreAspas(checklistNome)}${onde(execucao)}${duracao && `, em ${duracao}`}.`
}

// O resultado

function semNota({ informados }: NotaDoChecklist): string {
  if (!informados) return 'Nenhum item se aplicava a este local hoje.'
  return `Foram registradas ${informados} ${informados === 1 ? 'informação' : 'informações'}, detalhadas abaixo.`
}

const CITADOS = 3

/**
 * Quotes the first three names and counts the rest, so five failures end in 'e mais 2'. Up to
 * three are joined by emLista instead, with no count.
 */
function osQueFalharam(nomes: readonly string[]): string {
  const citados = nomes.slice(0, CITADOS).map(entreAspas)
  const outros = nomes.length - citados.length
  return outros ? `${citados.join(', ')} e mais ${outros}` : emLista(citados)
}

function resultado({ itens }: ExecucaoLida, nota: NotaDoChecklist): string {
  const { conformes, naoConformes, porSecao } = nota
  // Items that only inform are not part of this sum, so a checklist made of them alone falls to
  // semNota.
  const conferidos = conformes + naoConformes
  const areas = porSecao.length
  if (!conferidos) return semNota(nota)
  if (!naoConformes) {
    const todos = `Todos os ${conferidos} itens conferidos${areas > 1 ? `, em ${areas} áreas,` : ''} estavam`
    return `${conferidos === 1 ? 'O item conferido estava' : todos} em ordem — conformidade de 100%.`
  }
  const falhos = itens.filter(item => item.resultado === 'nao-conforme').map(({ nome }) => nome)
  const quantos = `${conferidos} ${conferidos === 1 ? 'item' : 'itens'}${areas > 1 ? ` em ${areas} áreas` : ''}`
  const pediram = naoConformes === 1 ? 'pediu' : 'pediram'
  return `Foram conferidos ${quantos}: ${conformes} em ordem e ${naoConformes} ${pediram} atenção — ${osQueFalharam(falhos)}.`
}

function conformidade({ meta }: ExecucaoLida, { pct, naoConformes }: NotaDoChecklist): string {
  // Without failures, resultado has already stated the 100%, so repeating the grade here would say
  // it twice.
  if (pct === null || !naoConformes) return ''
  if (meta === null) return `A conformidade ficou em ${pct}%.`
  // Reaching the target exactly counts as inside it: 80% against 80% is 'dentro'.
  return `A conformidade ficou em ${pct}%, ${pct >= meta ? 'dentro' : 'abaixo'} da meta de ${meta}% do contrato.`
}

function criticos({ criticosFalhos }: NotaDoChecklist): string {
  if (!criticosFalhos.length) return ''
  const nomes = emLista(criticosFalhos.map(entreAspas))
  const frase =
    criticosFalhos.length === 1 ? `o item crítico ${nomes} não estava` : `os itens críticos ${nomes} não estavam`
  return `Atenção: ${frase} em ordem, e a central de operações foi avisada na hora.`
}

function provas({ itens, geo, assinatura }: ExecucaoLida): string {
  const fotos = itens.reduce((soma, item) => soma + item.fotos.length, 0)
  // Missing evidence leaves a falsy entry that the filter removes, so emLista joins only what the
  // record has.
  const partes = [
    fotos > 0 && `${fotos} foto${fotos > 1 ? 's' : ''} de evidência`,
    geo && 'a localização do registro',
    assinatura && 'a assinatura de quem fez',
  ].filter(parte => !!parte) as string[]
  return partes.length ? `O registro traz ${emLista(partes)}.` : ''
}

/** As frases que abrem todo relatório de um checklist. */
export const resumoDaExecucao = (execucao: ExecucaoLida, nota = notaDaExecucao(execucao)): string[] =>
  [
    abertura(execucao),
    resultado(execucao, nota),
    conformidade(execucao, nota),
    criticos(nota),
    provas(execucao),
  ].filter(Boolean)

export function textoDaPresenca({ situacao, motivo, em }: PresencaNoLocal): string {
  const hora = horaDoInstante(em)
  // When hora is empty this is empty too, and the sentences below read on without a time.
  const as = hora && ` às ${hora}`
  switch (situacao) {
    case 'conferido':
      return `Presença no local confirmada pelo QR da placa${as}.`
    case 'nao-confere':
      return `O QR lido${as} não é o da placa deste local.`
    case 'aguardando':
      return `O QR da placa foi lido${as} e ainda vai ser conferido.`
    case 'sem-leitura':
      // The reason continues the sentence after the colon, so its first letter alone is lowered
      // and 'QR' keeps its capitals. An empty reason does not fail, since charAt then returns an
      // empty string.
      return `O QR da placa não foi lido: ${motivo.charAt(0).toLowerCase()}${motivo.slice(1)}.`
  }
}

// O período

interface Soma {
  pontos: number
  total: number
  execucoes: number
  reprovados: number
}

function somar(somas: Map<string, Soma>, chave: string, { pontos, total, reprovado }: NotaDoChecklist): void {
  const soma = somas.get(chave) ?? { pontos: 0, total: 0, execucoes: 0, reprovados: 0 }
  soma.pontos += pontos
  soma.total += total
  soma.execucoes++
  soma.reprovados += Number(reprovado)
  somas.set(chave, soma)
}

const MAIS_FALHAM = 8

/**
 * notaDe lets the caller supply the grade. It runs once per execution, before this returns, and
 * papelDoPeriodo relies on that to collect the percentages it prints later.
 */
export function resumoDoPeriodo(
  execucoes: readonly ExecucaoLida[],
  notaDe: (execucao: ExecucaoLida) => NotaDoChecklist = notaDaExecucao,
): ResumoDoPeriodo {
  // This map only ever gets one key, so the overall total can go through the same somar as the
  // groups.
  const geral = new Map<string, Soma>()
  const locais = new Map<string, Soma>()
  const dias = new Map<string, Soma>()
  const itens = new Map<string, { nome: string; falhas: number; vezes: number }>()
  let comAtencao = 0
  for (const execucao of execucoes) {
    const nota = notaDe(execucao)
    somar(geral, '', nota)
    somar(locais, execucao.postoNome || execucao.clienteNome || 'Sem local', nota)
    somar(dias, execucao.data, nota)
    if (nota.naoConformes) comAtencao++
    for (const { nome, resultado: r } of execucao.itens) {
      // Other results are neither a pass nor a failure, and counting them in vezes would dilute
      // the failure rate.
      if (r !== 'conforme' && r !== 'nao-conforme') continue
      // Grouping is by name alone: the same item name in two different checklists makes one row.
      const item = itens.get(nome) ?? { nome, falhas: 0, vezes: 0 }
      item.vezes++
      if (r === 'nao-conforme') item.falhas++
      itens.set(nome, item)
    }
  }
  // With no executions the entry was never created, and the zeros stand in for it.
  const { pontos, total, reprovados } = geral.get('') ?? { pontos: 0, total: 0, reprovados: 0 }
  // One more than 100%, so places without a grade sort after the best graded one.
  const semNotaNoFim = (pct: number | null) => pct ?? 101
  // Failing items rank by number of failures, then by rate, then by name: 2 failures in 2 checks
  // come before 2 in 10. The cut to eight must follow the sort, or it would keep the first seen
  // rather than the worst. Days sort as text, which matches calendar order for year-month-day
  // dates.
  return {
    execucoes: execucoes.length,
    pctMedio: porcentagem(pontos, total),
    reprovados,
    comAtencao,
    itensQueMaisFalham: [...itens.values()]
      .filter(({ falhas }) => falhas)
      .sort((a, b) => b.falhas - a.falhas || b.falhas / b.vezes - a.falhas / a.vezes || compararTexto(a.nome, b.nome))
      .slice(0, MAIS_FALHAM),
    porLocal: [...locais]
      .map(([local, soma]) => ({
        local,
        pct: porcentagem(soma.pontos, soma.total),
        execucoes: soma.execucoes,
        reprovados: soma.reprovados,
      }))
      .sort((a, b) => semNotaNoFim(a.pct) - semNotaNoFim(b.pct) || compararTexto(a.local, b.local)),
    porDia: [...dias]
      .map(([data, soma]) => ({ data, pct: porcentagem(soma.pontos, soma.total), execucoes: soma.execucoes }))
      .sort((a, b) => a.data.localeCompare(b.data)),
  }
}
