/*
 * Builds the list of overdue and upcoming deadlines shown for one employee record. Each helper
 * looks at one subject (exit, documents, probation, holidays) and returns an empty array when
 * there is nothing to say, so the results can simply be joined and then sorted by severity.
 * Holiday counts are not computed along the way: the caller passes them in, in the shape that the
 * summary function here produces from the holiday balances.
 */
import { saldosDosAquisitivos } from '@/afastamentos/ferias/lancamento'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { ChaveDaAba } from '../ficha/tipos'
import { dataDaSaida, estaAtiva, estaDesligada } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { documentosComValidade } from '../validades'
import { experienciaDaFicha } from './experiencia'

export type TomDoPrazo = 'vencido' | 'atencao' | 'info'

export interface PrazoDaFicha {
  chave: string
  tom: TomDoPrazo
  aba: ChaveDaAba
  texto: string
}

/** Anos de férias que a pessoa já ganhou e que têm dias por marcar; os `emDobro` passaram do prazo de conceder. */
export interface ResumoDeFerias {
  emDobro: number
  vencidos: number
}

/**
 * Takes the same arguments as saldosDosAquisitivos and forwards them untouched; the third one is
 * also read here as today. A year counts as open only when it is complete and still has days left,
 * so a partly taken year stays in.
 */
export function resumoDasFerias(...pedido: Parameters<typeof saldosDosAquisitivos>): ResumoDeFerias {
  const [, , hoje] = pedido
  const abertos = saldosDosAquisitivos(...pedido).filter(({ completo, saldo }) => completo && saldo > 0)
  // The comparison is strict: on the last day for granting, the year is still not counted as
  // double. These years are a subset of the open ones, so emDobro never exceeds vencidos.
  const emDobro = abertos.filter(({ periodo }) => periodo.concessivoAteISO < hoje)
  return { emDobro: emDobro.length, vencidos: abertos.length }
}

/** De quantos dias antes o cartão avisa. */
const DIAS_DE_AVISO = 30

function prazoDaSaida(ficha: Funcionario, hoje: Dia): PrazoDaFicha[] {
  const saida = dataDaSaida(ficha)
  if (!saida || ficha.contratacaoCancelada) return []
  // A past exit is reported only while the record is still active, because then someone has yet to
  // conclude it. The last day itself is not past and falls through to the text below.
  if (saida < hoje)
    return estaAtiva(ficha)
      ? [
          {
            chave: 'saida-a-concluir',
            tom: 'vencido',
            aba: 'rescisao',
            texto: `A saída de ${diaBr(saida)} já passou: conclua o desligamento (situação "Desligado")`,
          },
        ]
      : []
  const texto =
    saida === hoje
      ? 'Hoje é o último dia trabalhado (saída prevista)'
      : `Saída prevista para ${diaBr(saida)} — em ${pluralizar(diasEntre(hoje, saida), 'dia', 'dias')}`
  return [{ chave: 'saida-prevista', tom: 'atencao', aba: 'rescisao', texto }]
}

function prazosDosDocumentos(ficha: Funcionario, hoje: Dia): PrazoDaFicha[] {
  return documentosComValidade.flatMap(({ campo, nome, feminino }): PrazoDaFicha[] => {
    const dias = diasEntre(hoje, ficha[campo])
    // A missing or unusable date gives null and no notice. Day 30 is still announced, day 31 is
    // not: from 10 March, a document valid until 10 April is left out.
    if (dias === null || dias > DIAS_DE_AVISO) return []
    const chave = `doc-${campo}`
    const dia = diaBr(ficha[campo])
    if (dias < 0) {
      const texto = `${nome} ${feminino ? 'vencida' : 'vencido'} desde ${dia}`
      return [{ chave, tom: 'vencido', aba: 'documentos', texto }]
    }
    const quando = dias === 0 ? 'hoje' : `em ${pluralizar(dias, 'dia', 'dias')} (${dia})`
    return [{ chave, tom: 'atencao', aba: 'documentos', texto: `${nome} vence ${quando}` }]
  })
}

function prazoDaExperiencia(ficha: Funcionario, hoje: Dia): PrazoDaFicha[] {
  // Without a valid admission date there is no end of probation to work out, so the calculation is
  // not even tried.
  const experiencia = ehDiaIso(ficha.admissao) ? experienciaDaFicha(ficha, hoje) : null
  if (!experiencia || experiencia.problemas.includes('dias-invalidos')) return []
  const { diasRestantes, fimISO } = experiencia
  if (diasRestantes > DIAS_DE_AVISO) return []
  // Zero days left still counts as a warning; it turns overdue only from the day after the end.
  const [tom, texto]: [TomDoPrazo, string] =
    diasRestantes < 0
      ? ['vencido', `O contrato de experiência terminou em ${diaBr(fimISO)}`]
      : ['atencao', `A experiência termina em ${pluralizar(diasRestantes, 'dia', 'dias')} (${diaBr(fimISO)})`]
  return [{ chave: 'experiencia', tom, aba: 'contrato', texto }]
}

function prazoDasFerias({ emDobro, vencidos }: ResumoDeFerias): PrazoDaFicha[] {
  const aviso = { chave: 'ferias', aba: 'ferias' } as const
  // Overdue years hide the ones merely waiting to be scheduled, so a record gets at most one
  // holiday notice.
  if (emDobro > 0) {
    const passou = pluralizar(emDobro, 'período de férias passou', 'períodos de férias passaram')
    return [{ ...aviso, tom: 'vencido', texto: `${passou} do prazo (pagamento em dobro)` }]
  }
  if (!(vencidos > 0)) return []
  const quantos = pluralizar(vencidos, 'período de férias vencido', 'períodos de férias vencidos')
  return [{ ...aviso, tom: 'atencao', texto: `${quantos} a programar` }]
}

const ORDEM: Record<TomDoPrazo, number> = { vencido: 0, atencao: 1, info: 2 }

/** O que já venceu e o que vence logo numa ficha, do mais grave ao mais leve. */
export function prazosDaFicha(
  ficha: Funcionario,
  { hoje, ferias }: { hoje: Dia; ferias?: ResumoDeFerias | null },
): PrazoDaFicha[] {
  const prazos = prazoDaSaida(ficha, hoje)
  // The exit notice is built before this check because it must survive it: a record whose exit
  // date has passed gets no other notices, yet still needs the one asking to conclude the exit.
  if (!estaDesligada(ficha, hoje) && !ficha.contratacaoCancelada)
    prazos.push(
      ...prazosDosDocumentos(ficha, hoje),
      ...prazoDaExperiencia(ficha, hoje),
      ...(ferias ? prazoDasFerias(ferias) : []),
    )
  // The sort is stable, so notices of equal tone keep the order in which they were added: exit,
  // documents, probation, holidays.
  return prazos.sort((a, b) => ORDEM[a.tom] - ORDEM[b.tom])
}
