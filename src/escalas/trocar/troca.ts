/*
 * Works out which days can pass between two people, what a troca writes to each lotação and how to
 * take it back. ajustesDaTroca is the base of it all: applying, undoing, recording and checking a
 * troca all derive the affected days from it. A troca is applied with diasComATroca and recorded
 * with registroDaTroca, which keeps the adjustments it replaced; diasSemATroca later puts those
 * back. Nothing is saved here.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { diasAjustadosValidos, semServicoNoDia } from '../jornada/escala'
import { periodoNaData } from '../jornada/escalaZerada'
import { folgaNaData } from '../jornada/jornadaPorData'
import type { Autoria, DiaAjustado, Lotacao, LotacaoValendo, TrocaDeEscala } from '../tipos'
import { ehPermuta } from './rotulos'

export const DIAS_PARA_TROCAR = 45

type DiasDaTroca = Pick<TrocaDeEscala, 'tipo' | 'aDia' | 'bDia'>
export type Lado = 'a' | 'b'

export interface PedidoDeTroca extends DiasDaTroca {
  /** A lotação de quem passa o dia, e a do colega que o assume. */
  a: Lotacao
  b: Lotacao
  motivo: string
}

/** O que a troca escreve na lotação de cada lado. */
export function ajustesDaTroca(troca: DiasDaTroca, lado: Lado): DiaAjustado[] {
  // Side a stops working on aDia and side b takes it; in a permuta, bDia goes the other way. With
  // aDia on the 3rd and bDia on the 8th, a gets 3rd false and 8th true, b gets 3rd true and 8th
  // false. A repasse has only the aDia entry.
  const volta = ehPermuta(troca) && troca.bDia ? [{ data: troca.bDia, trabalha: lado === 'a' }] : []
  return [{ data: troca.aDia, trabalha: lado === 'b' }, ...volta]
}

export interface PlantaoTrocado {
  data: Dia
  funcionarioId: string
}

/** Os plantões de cada um que a troca lhe tira, ou os do outro que lhe dá. */
export const plantoesDaTroca = (pedido: PedidoDeTroca, qual: 'tira' | 'da'): PlantaoTrocado[] =>
  (['a', 'b'] as const).flatMap(lado =>
    ajustesDaTroca(pedido, lado)
      .filter(({ trabalha }) => trabalha === (qual === 'da'))
      .map(({ data }) => ({ data, funcionarioId: pedido[lado].funcionarioId })),
  )

/**
 * Compares by date alone: whether the day is worked or off does not matter.
 */
const nosDiasDe = (ajustes: readonly DiaAjustado[]) => (dia: DiaAjustado) => ajustes.some(a => a.data === dia.data)

/**
 * Removes the adjustments on the dates of `saem`, adds `entram` and returns a new list in date
 * order. The lotação itself is not changed.
 */
function trocarDias({ diasAjustados }: Lotacao, saem: readonly DiaAjustado[], entram: readonly DiaAjustado[]) {
  const ficam = diasAjustadosValidos(diasAjustados).filter(dia => !nosDiasDe(saem)(dia))
  return [...ficam, ...entram].sort((a, b) => (a.data < b.data ? -1 : 1))
}

/**
 * The same adjustments go out and come in, so an older adjustment on one of those dates is
 * replaced and not duplicated.
 */
export function diasComATroca(pedido: PedidoDeTroca, lado: Lado): DiaAjustado[] {
  const ajustes = ajustesDaTroca(pedido, lado)
  return trocarDias(pedido[lado], ajustes, ajustes)
}

/**
 * Clears the troca's dates whatever they now hold, then restores what was there before. A later
 * change on those dates would be lost, so motivoParaNaoDesfazerTroca has to be asked first.
 */
export const diasSemATroca = (troca: TrocaDeEscala, lado: Lado, lotacao: Lotacao): DiaAjustado[] =>
  trocarDias(lotacao, ajustesDaTroca(troca, lado), troca.substituidos?.[lado] ?? [])

/** Quem tem a escala zerada está afastado, e a quem folga pelo feriado nenhuma troca tira a folga: não podem assumir o dia. */
const podeAssumir = (lotacao: LotacaoValendo, dia: Dia): boolean =>
  folgaNaData(lotacao, dia) && !periodoNaData(lotacao.escalaZerada, dia) && !semServicoNoDia(lotacao, dia)

/**
 * The one who passes must be working that day. Without a colleague chosen, that is enough; with
 * one, the colleague must be off and able to take it.
 */
export const podePassarODia = (de: LotacaoValendo, para: LotacaoValendo | null, dia: Dia): boolean =>
  !folgaNaData(de, dia) && (!para || podeAssumir(para, dia))

/** `ausente` são os dias em que quem passa não vem: neles não tem plantão que outro faça. */
export const diasParaPassar = (
  de: LotacaoValendo,
  para: LotacaoValendo | null,
  inicio: Dia,
  dias = DIAS_PARA_TROCAR,
  ausente?: ReadonlySet<Dia>,
): Dia[] =>
  Array.from({ length: dias }, (_, i) => somarDias(inicio, i)).filter(
    dia => dia && !ausente?.has(dia) && podePassarODia(de, para, dia),
  )

/**
 * Explains why there is no day to choose, from the broadest cause to the narrowest. An empty
 * object means there are days, or that no colleague has been chosen yet.
 */
export function semDiaParaTrocar(
  a: LotacaoValendo,
  b: LotacaoValendo | null,
  tipo: TrocaDeEscala['tipo'],
  inicio: Dia,
  ausentes: Partial<Record<Lado, ReadonlySet<Dia>>> = {},
): { dia?: string; diaDoColega?: string } {
  const pessoa = a.funcionarioNome || 'A pessoa'
  const colega = b?.funcionarioNome || 'o colega'
  const janela = `nos próximos ${DIAS_PARA_TROCAR} dias`
  // Asked without the colleague, to tell "has no plantão at all" from "has none this colleague can
  // do".
  if (!diasParaPassar(a, null, inicio, DIAS_PARA_TROCAR, ausentes.a).length)
    return {
      dia: `${pessoa} não tem plantão ${janela} (folga, férias ou escala zerada): não há dia para passar adiante.`,
    }
  if (!b) return {}
  if (!diasParaPassar(a, b, inicio, DIAS_PARA_TROCAR, ausentes.a).length)
    return {
      dia: `${colega} trabalha nos mesmos dias que ${pessoa} ${janela}: não há plantão de ${pessoa} para ${colega} fazer. Escolha outro colega ou, para mudar só o dia de ${pessoa}, use "Editar a jornada" → "Trocar só o dia".`,
    }
  // The sides are swapped: the return day must be one that b works and a has off, and the absences
  // that count are those of b.
  if (ehPermuta({ tipo }) && !diasParaPassar(b, a, inicio, DIAS_PARA_TROCAR, ausentes.b).length)
    return {
      diaDoColega: `${colega} não tem plantão em dia de folga de ${pessoa} ${janela}: não há dia para ${pessoa} fazer no lugar. Use "Repasse" (sem dia de volta) ou escolha outro colega.`,
    }
  return {}
}

/**
 * The troca is recorded as already 'aprovada', with the same author as the one who asked and the
 * one who decided. A repasse stores bDia as null even if the pedido brought one.
 */
export function registroDaTroca(pedido: PedidoDeTroca, autor: Autoria): Omit<TrocaDeEscala, 'id'> {
  const { tipo, a, b, aDia, bDia, motivo } = pedido
  // Keeps the adjustments the troca will cover, for diasSemATroca to restore. The pedido must hold
  // the lotações as they were before the troca; afterwards this would keep the troca's own
  // adjustments.
  const substituidos = (lado: Lado) =>
    diasAjustadosValidos(pedido[lado].diasAjustados).filter(nosDiasDe(ajustesDaTroca(pedido, lado)))
  return {
    tipo,
    funcionarioId: a.funcionarioId,
    postoId: a.postoId,
    aFuncionarioId: a.funcionarioId,
    aEscalaId: a.id,
    aNome: a.funcionarioNome || null,
    aDia,
    bFuncionarioId: b.funcionarioId,
    bEscalaId: b.id,
    bNome: b.funcionarioNome || null,
    bDia: ehPermuta(pedido) ? bDia : null,
    motivo: motivo.trim(),
    estado: 'aprovada',
    pedidaPor: autor,
    decididaPor: autor,
    aplicadaEm: autor.em,
    liberadaPor: null,
    substituidos: { a: substituidos('a'), b: substituidos('b') },
  }
}

export function motivoParaNaoDesfazerTroca(
  troca: TrocaDeEscala,
  a: Lotacao | null | undefined,
  b: Lotacao | null | undefined,
  hojeISO: Dia,
): string | null {
  if (troca.estado !== 'aprovada') return 'Só se desfaz troca que está valendo.'
  if (!a || !b) return 'Uma das lotações desta troca não existe mais — confira a escala das duas pessoas à mão.'
  // Looking at side a is enough, as both sides have the same dates. Today can still be undone.
  const passado = ajustesDaTroca(troca, 'a').find(({ data }) => data < hojeISO)
  if (passado) return `${diaEMes(passado.data)} já passou: o que aconteceu nesse dia se acerta na Frequência.`
  for (const [lado, { diasAjustados, funcionarioNome }] of [['a', a] as const, ['b', b] as const]) {
    const gravados = diasAjustadosValidos(diasAjustados)
    // Each side must still hold exactly what the troca wrote. A missing day gives undefined, which
    // differs from true and false, so it also counts as changed.
    const mudado = ajustesDaTroca(troca, lado).find(
      ({ data, trabalha }) => gravados.find(dia => dia.data === data)?.trabalha !== trabalha,
    )
    if (mudado)
      return `${diaEMes(mudado.data)} de ${funcionarioNome || 'uma das pessoas'} mudou depois desta troca — desfaça primeiro a mudança mais nova (ou acerte o dia na agenda).`
  }
  return null
}
