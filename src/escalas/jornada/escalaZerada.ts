/*
 * Keeps the periods in which a person has no schedule: checks a new one from the form, adds it to
 * the list and tells which period covers a given day. Dates are ISO texts compared as text, and
 * both ends count as days without schedule. Searches go through periodoEntre, which uses
 * normalizarPeriodo to skip cancelled or unreadable periods, so inclusion and daily lookup agree
 * on what counts. incluirPeriodo changes nothing in place: it returns either an error or a new
 * list.
 */
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { Lotacao, MotivoDeZerar, PeriodoZerado, SalarioDosDiasZerados } from '../tipos'
import { numeroDoDia } from './familiaDaEscala'
import { lotacaoEmVigor } from './lotacao'

export const MOTIVOS_DE_ZERAR: Readonly<Record<MotivoDeZerar, string>> = {
  'inss-doenca': 'Afastamento pelo INSS — doença',
  'inss-acidente': 'Afastamento pelo INSS — acidente de trabalho',
  maternidade: 'Licença-maternidade',
  'licenca-nao-remunerada': 'Licença não remunerada',
  rescisao: 'Rescisão em andamento',
  outro: 'Outro',
}

export const OPCOES_DE_SALARIO: Readonly<Record<SalarioDosDiasZerados, string>> = {
  pago: 'É pago normalmente',
  'nao-pago': 'Não é pago',
}

/** Nos outros motivos a lei diz quem paga os dias. */
export const precisaDecidirSalario = (motivo: unknown): boolean => motivo === 'rescisao' || motivo === 'outro'

/** Nestes, um afastamento recente pela mesma doença já gastou os 15 dias da empresa. */
export const afastamentoPeloInss = (motivo: unknown): boolean => motivo === 'inss-doenca' || motivo === 'inss-acidente'

export interface PeriodoNormalizado {
  inicio: Dia
  /** O último dia sem escala; nulo enquanto não há volta. */
  fim: Dia | null
}

type ComDatas = Pick<PeriodoZerado, 'inicio' | 'fim' | 'canceladoEm'>

/** Nulo para o que não conta: cancelado, ilegível ou acabado antes de começar. */
export function normalizarPeriodo(periodo: Partial<ComDatas> | null | undefined): PeriodoNormalizado | null {
  const { inicio, fim, canceladoEm } = periodo ?? {}
  if (canceladoEm || !inicio || numeroDoDia(inicio) === null) return null
  if (!fim) return { inicio, fim: null }
  return numeroDoDia(fim) !== null && fim >= inicio ? { inicio, fim } : null
}

/** Sem `ate`, até sempre. */
function periodoEntre<P extends ComDatas>(periodos: readonly P[] | null | undefined, de: Dia, ate: Dia | null) {
  if (!Array.isArray(periodos)) return undefined
  // A missing ate means no upper limit, which is why periodoNaData stops a missing day before it
  // gets here.
  return periodos.find((periodo: P) => {
    const datas = normalizarPeriodo(periodo)
    // Two ranges overlap when each starts no later than the other ends; a missing end on either
    // side leaves that test open. A period ending on 2027-03-10 therefore clashes with one
    // starting that same day.
    return datas && (!ate || datas.inicio <= ate) && (!datas.fim || datas.fim >= de)
  }) as P | undefined
}

/** O período em que a escala não conta neste dia. */
export const periodoNaData = <P extends ComDatas>(
  periodos: readonly P[] | null | undefined,
  dia: Dia,
): P | undefined => (dia ? periodoEntre(periodos, dia, dia) : undefined)

/** O afastamento é da pessoa: quem se tirou do posto para dar lugar a outra só o tem nas lotações encerradas. */
export const afastadaNoDia = (dela: readonly Pick<Lotacao, 'escalaZerada'>[], dia: Dia): PeriodoZerado | undefined =>
  dela.map(({ escalaZerada }) => periodoNaData(escalaZerada, dia)).find(Boolean)

export const escalaZeradaNoPeriodo = (periodos: readonly ComDatas[] | null | undefined, de: Dia, ate: Dia): boolean =>
  !!periodoEntre(periodos, de, ate)

/** Nunca diz o motivo: sai em telas e papéis que a equipe toda vê. */
export const rotuloDoPeriodo = ({ inicio, fim }: ComDatas): string =>
  fim ? `Escala zerada de ${diaBr(inicio)} a ${diaBr(fim)}` : `Escala zerada desde ${diaBr(inicio)}`

/** O período como vem do formulário, ainda por conferir. */
export interface PeriodoPedido {
  id?: string
  loteId?: string | null
  inicio?: string
  fim?: string | null
  motivo?: string
  observacao?: string | null
  salario?: string | null
  mesmaDoenca?: boolean | null
}

const UM_ANO = 366

function erroNoInicio(inicio: string | undefined, hoje: Dia): string | null {
  if (!ehDiaIso(inicio)) return 'Informe o primeiro dia sem escala (a data em que a pessoa parou de trabalhar).'
  const adiante = diasEntre(hoje, inicio)
  // inicio has already passed ehDiaIso, so a null distance here points to hoje.
  if (adiante === null) return 'Não consegui ler a data de hoje — recarregue a tela.'
  // Exactly 366 days still passes, enough for a leap year. From 2027-03-15, 2029-01-01 is 658 days
  // ahead and is refused.
  if (adiante > UM_ANO) return 'O início está mais de um ano à frente — confira a data.'
  return inicio < '2000-01-01' ? 'O início está antes de 2000 — confira a data.' : null
}

function erroNaVolta({ inicio, fim }: PeriodoPedido): string | null {
  const ultimo = fim?.trim()
  if (!ultimo) return null
  if (!ehDiaIso(ultimo)) return 'A data de volta não é uma data válida.'
  // Compared only when inicio is readable, since erroNoInicio already reports a bad one. An equal
  // date passes and makes a one-day period.
  return ehDiaIso(inicio) && ultimo < inicio ? 'A volta tem de ser DEPOIS do primeiro dia sem escala.' : null
}

/** O que a pessoa tem de corrigir no formulário. */
export function errosDoPeriodo(pedido: PeriodoPedido, hoje: Dia) {
  const { inicio, motivo = '', observacao, salario } = pedido
  // Object.hasOwn looks only at own keys, so a motivo such as 'toString', which plain objects
  // inherit, is still refused. A field with nothing to correct holds null or false instead of a
  // message.
  return {
    inicio: erroNoInicio(inicio, hoje),
    volta: erroNaVolta(pedido),
    motivo: !Object.hasOwn(MOTIVOS_DE_ZERAR, motivo) && 'Escolha o motivo.',
    observacao: motivo === 'outro' && !observacao?.trim() && 'No motivo "Outro", escreva qual é.',
    salario:
      precisaDecidirSalario(motivo) &&
      !Object.hasOwn(OPCOES_DE_SALARIO, salario ?? '') &&
      'Diga se os dias zerados são pagos ou não — neste motivo a lei não responde sozinha, e a folha precisa saber.',
  }
}

export type ErrosDoPeriodo = ErrosPorCampo<keyof ReturnType<typeof errosDoPeriodo>>

/**
 * The id is checked last and apart from errosDoPeriodo, since it is not something the person can
 * correct in a form field.
 */
export const validarPeriodo = (pedido: PeriodoPedido, hoje: Dia): string | null =>
  primeiroErro(errosDoPeriodo(pedido, hoje)) ??
  (pedido.id ? null : 'Falta o identificador do lançamento (recarregue a tela).')

export function incluirPeriodo(
  atuais: readonly PeriodoZerado[] | null | undefined,
  pedido: PeriodoPedido,
  autor: { uid?: string | null; nome?: string | null; agoraISO: string },
  hoje: Dia,
): { erro: string; lista?: undefined } | { erro?: undefined; lista: PeriodoZerado[] } {
  const erro = validarPeriodo(pedido, hoje)
  if (erro) return { erro }
  const { motivo, mesmaDoenca } = pedido
  // The validation above is what makes the assertions on id and inicio and the casts hold. Answers
  // the motivo does not ask for are dropped: a salario sent with maternidade is stored as null,
  // and mesmaDoenca is kept only for the two INSS motives, and only as a boolean.
  const novo: PeriodoZerado = {
    id: pedido.id!,
    loteId: pedido.loteId?.trim() || null,
    inicio: pedido.inicio!,
    fim: pedido.fim?.trim() || null,
    motivo: motivo as MotivoDeZerar,
    observacao: pedido.observacao?.trim() || null,
    salario: precisaDecidirSalario(motivo) ? (pedido.salario as SalarioDosDiasZerados) : null,
    ...(afastamentoPeloInss(motivo) && typeof mesmaDoenca === 'boolean' && { mesmaDoenca }),
    porUid: autor.uid || null,
    porNome: autor.nome || null,
    em: autor.agoraISO,
  }
  // Without fim the new period has no limit, so it clashes with any valid one that has not ended
  // before it starts: an open period from 2027-01-01 hits one that runs in March 2027.
  const outro = periodoEntre(atuais, novo.inicio, novo.fim ?? null)
  if (!outro) return { lista: [...(atuais ?? []), novo] }
  return { erro: `Já existe escala zerada nesse período (${rotuloDoPeriodo(outro)}). Encerre ou cancele aquela antes.` }
}

export interface ZeradoDoPosto {
  funcionarioId: string
  funcionarioNome: string
  /** Só para quem o pode ler. */
  motivo: MotivoDeZerar | undefined
  rotulo: string
  de: Dia
  ate: Dia | ''
  /** Contando o último dia; 0 sem data de volta. */
  faltam: number
}

export function zeradosDoPosto(lotacoes: readonly Lotacao[], postoId: string, dia: Dia): ZeradoDoPosto[] {
  // One entry per person: the first lotação in force at the post with a period on this day wins.
  // The person is recorded only once a period is found, so a lotação without one does not hide a
  // later one.
  const zerados = new Map<string, ZeradoDoPosto>()
  for (const lotacao of lotacoes) {
    const { funcionarioId } = lotacao
    if (lotacao.postoId !== postoId || !lotacaoEmVigor(lotacao) || zerados.has(funcionarioId)) continue
    const periodo = periodoNaData(lotacao.escalaZerada, dia)
    if (!periodo) continue
    // faltam counts dia itself: when dia and fim are both 2027-03-10 the difference is 0 and
    // faltam is 1. Without fim there is no difference to take, so -1 + 1 gives 0.
    zerados.set(funcionarioId, {
      funcionarioId,
      funcionarioNome: lotacao.funcionarioNome || 'Colaborador',
      motivo: periodo.motivo,
      rotulo: rotuloDoPeriodo(periodo),
      de: periodo.inicio,
      ate: periodo.fim || '',
      faltam: (diasEntre(dia, periodo.fim) ?? -1) + 1,
    })
  }
  return [...zerados.values()].sort((a, b) => compararTexto(a.funcionarioNome, b.funcionarioNome))
}
