/*
 * Works out the contractual working hours for an event's day, checks them, and writes them as
 * `horContratual`. `jornadaDaEntrada` prefers what the record says and fills gaps from the roster
 * in force that day, noting each guess in `presumido`. `conferirJornada` then turns missing or
 * impossible values into blocking findings and the guesses into warnings, and `grupoDaJornada`
 * writes the result without checking again. A new fallback therefore needs both a mark in
 * `presumido` and a sentence in `avisosDoPresumido`, or it goes out unannounced.
 */
import { tiposDeJornada } from '@/cadastro/dominios'
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import {
  codigoDaEscala,
  type DivergenciaDaJornada,
  DOZE_POR_TRINTA_E_SEIS,
  descricaoDaEscala,
  divergenciaDaJornada,
  HORAS_DO_DOZE_POR_TRINTA_E_SEIS,
} from '@/escalas/conferir/divergenciaDaJornada'
import { temTrabalhoNoturno } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoValiaEm } from '@/escalas/jornada/lotacao'
import { lotacaoDeAgora, lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import { jaNoPrimeiroPosto } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { simOuNao } from '../montagem/campos'
import { localDaCorrecao } from '../montagem/local'
import { limparTexto } from '../montagem/textoDoCampo'
import { type ElementoXml, elementoXml } from '../montagem/xml'
import { elementoDeTexto } from './textoLivre'

/**
 * Holds marks only for what was not plainly stated by the record. `noturno` has two values because
 * the warning differs: 'escala' was read from the roster, 'padrao' means neither source answered
 * and "no" was assumed.
 */
interface Presumido {
  tipo?: true
  horas?: true
  descricao?: true
  noturno?: 'escala' | 'padrao'
  divergeDaEscala?: DivergenciaDaJornada['diferencas']
}

export interface JornadaDaEntrada {
  qtdHrsSem: number | null
  tpJornada: string | null
  tmpParc: string
  horNoturno: boolean
  dscJorn: string | null
  presumido: Presumido | null
}

/** A escala do dia de que o evento fala: corrigido mais tarde, ele não leva a de hoje, nem fica sem nenhuma se a pessoa saiu. */
function escalaDoDia(lotacoes: readonly Lotacao[], ficha: Funcionario, dia: Dia): Lotacao | undefined {
  // `status` comes after the spread so that it overrides the stored one: a posting that has since
  // ended must still count as active on the day being described.
  const comoEra = (lotacao: Lotacao): Lotacao => ({ ...jornadaNaData(lotacao, dia), status: 'Ativo' })
  // Validity is tested on the postings before `comoEra` rewrites them, so the forced 'Ativo' has
  // no part in deciding which were in force.
  const valiam = jaNoPrimeiroPosto(lotacoes).filter(lotacao => lotacaoValiaEm(lotacao, dia))
  const doDia = lotacaoDeAgora(valiam.map(comoEra), ficha.id)
  // A lotação muitas vezes só se cadastra com a pessoa já no posto.
  const doMes = doDia ? undefined : lotacaoDoMes(lotacoes, ficha, dia.slice(0, 7))
  // The posting found for the month also passes through `comoEra`, so either path returns the
  // hours of `dia`. For 2025-03-10 the fallback searches '2025-03'.
  return doDia ?? (doMes && comoEra(doMes))
}

/** A jornada da ficha no `dia` do evento; o que ela não diz sai da escala, marcado como presumido. */
export function jornadaDaEntrada(ficha: Funcionario, lotacoes: readonly Lotacao[], dia: Dia): JornadaDaEntrada {
  const daFicha = ficha.esocial?.jornada ?? {}
  // Without a valid ISO day there is no moment to go back to, so the current posting is used as it
  // stands.
  const escala = ehDiaIso(dia) ? escalaDoDia(lotacoes, ficha, dia) : lotacaoDeAgora(lotacoes, ficha.id)
  const divergencia = divergenciaDaJornada(ficha, escala ? [escala] : [])
  const presumido: Presumido = divergencia ? { divergeDaEscala: divergencia.diferencas } : {}
  // Marks the field only if the fallback produced something. When record and roster are both
  // silent the value stays null and unmarked, and `conferirJornada` reports it as missing instead
  // of asking for confirmation of a guess.
  function presumir<T>(marca: 'tipo' | 'horas' | 'descricao', valor: T | null): T | null {
    if (valor !== null) presumido[marca] = true
    return valor
  }
  // Has to be settled before the hours, whose only fallback depends on the type, even when that
  // type was itself deduced from the roster.
  const tpJornada = daFicha.tpJornada?.trim() || presumir('tipo', escala ? codigoDaEscala(escala) : null)
  // A 0 in the record is finite, so it is kept as the record's own answer and refused later by
  // `conferirJornada`; null, undefined and NaN go to the fallback.
  const qtdHrsSem = Number.isFinite(daFicha.qtdHrsSem)
    ? daFicha.qtdHrsSem!
    : presumir('horas', tpJornada === DOZE_POR_TRINTA_E_SEIS ? HORAS_DO_DOZE_POR_TRINTA_E_SEIS : null)
  // The roster describes the hours only when its `tipoJornada` is filled in; otherwise the
  // description stays null and blocks the event.
  const dscJorn =
    daFicha.dscJorn?.trim() || presumir('descricao', escala?.tipoJornada?.trim() ? descricaoDaEscala(escala) : null)
  const noiteDaEscala = escala ? temTrabalhoNoturno(escala) : null
  // Tests the type and not the truth of the value: an explicit `false` is an answer and must not
  // be replaced by the roster's.
  if (typeof daFicha.horNoturno !== 'boolean') presumido.noturno = noiteDaEscala === null ? 'padrao' : 'escala'
  return {
    qtdHrsSem,
    tpJornada,
    tmpParc: daFicha.tmpParc || '0',
    horNoturno: (presumido.noturno ? noiteDaEscala : daFicha.horNoturno) ?? false,
    dscJorn,
    presumido: Object.keys(presumido).length ? presumido : null,
  }
}

/**
 * Weekly ceiling in hours for each `tmpParc` code. A code absent from here, other than '0', is
 * refused as invalid for an employee, so accepting a new code means adding its ceiling.
 */
const TETO_DO_TEMPO_PARCIAL: Partial<Record<string, number>> = { 2: 30, 3: 26 }
const TEMPO_PARCIAL_CONFERIDO_DESDE = '2026-11-23'

/**
 * Each row carries its own condition, and the filter keeps the rows that apply. The two night rows
 * exclude each other, since `noturno` holds a single value.
 */
function avisosDoPresumido({ presumido, horNoturno }: JornadaDaEntrada): [chave: string, frase: string][] {
  const { tipo, horas, descricao, noturno, divergeDaEscala } = presumido ?? {}
  const avisos: [vale: unknown, chave: string, frase: string][] = [
    [tipo, 'presumida', 'O tipo de jornada foi deduzido da escala da pessoa — confirme na ficha.'],
    [
      horas,
      'horasPresumidas',
      'A média de horas por semana foi deduzida da jornada (12×36 = 42 h) — confirme na ficha.',
    ],
    [descricao, 'descricaoPresumida', 'A descrição da jornada foi montada a partir da escala — confirme na ficha.'],
    [
      noturno === 'escala',
      'noturnoPresumido',
      `O horário noturno foi deduzido do horário da escala (${horNoturno ? 'tem' : 'não tem'} trabalho entre 22h e 5h) — confirme na ficha.`,
    ],
    [
      divergeDaEscala,
      'divergeDaEscala',
      'A jornada do eSocial da ficha difere da escala da pessoa — atualize na ficha (Dados do eSocial → "Atualizar pela escala") para o S-2206 sair com a jornada da escala.',
    ],
    [
      noturno === 'padrao',
      'noturnoPadrao',
      'A ficha e a escala não dizem se há trabalho noturno (22h às 5h): vai como "não". Se a pessoa trabalha de noite, marque na ficha antes de mandar.',
    ],
  ]
  return avisos.filter(([vale]) => vale).map(([, chave, frase]) => [chave, frase])
}

/**
 * Collects everything wrong instead of stopping at the first problem, except when there is no
 * `jornada`, which yields a single finding. `dia` decides whether the part-time rules at the end
 * apply.
 */
export function conferirJornada(
  coletor: ColetorDePendencias,
  jornada: JornadaDaEntrada | null | undefined,
  funcionarioId: string,
  dia: Dia,
): void {
  const onde = localDaCorrecao.ficha(funcionarioId, 'esocial.jornada')
  const impede = (chave: string, frase: string) => coletor.impede(`contrato.jornada.${chave}`, frase, onde)
  if (!jornada) {
    const frase = 'Falta a jornada contratual (tipo, horas por semana e a descrição do horário).'
    coletor.impede('contrato.jornada', frase, onde)
    return
  }
  const { tpJornada, tmpParc, qtdHrsSem, dscJorn } = jornada
  // Null hours become 0, which fails the range test below and cannot exceed a part-time ceiling,
  // so a missing value is reported once.
  const horas = qtdHrsSem ?? 0
  const teto = TETO_DO_TEMPO_PARCIAL[tmpParc]
  if (!tiposDeJornada.some(({ codigo }) => codigo === tpJornada))
    impede('tipo', 'Falta o tipo de jornada (12×36, horário fixo com folga fixa ou variável…).')
  if (tmpParc !== '0' && !teto) impede('parcial', 'O código de tempo parcial não vale para empregado (só 0, 2 ou 3).')
  if (!(horas > 0 && horas <= 99.99)) impede('horas', 'Falta a média de horas por semana do contrato.')
  if (!limparTexto(dscJorn))
    impede('descricao', 'Falta a descrição da jornada (ex.: "12×36, das 07:00 às 19:00, com 1 hora de intervalo").')
  for (const [chave, frase] of avisosDoPresumido(jornada)) coletor.atencao(`contrato.jornada.${chave}`, frase, onde)
  // ISO days compare correctly as text: '2026-11-22' leaves here, '2026-11-23' goes on. Checks
  // valid for every date must stay above this line.
  if (dia < TEMPO_PARCIAL_CONFERIDO_DESDE) return
  if (tpJornada === DOZE_POR_TRINTA_E_SEIS && tmpParc !== '0')
    impede(
      '12x36',
      'Jornada 12×36 não é tempo parcial: a partir de 23/11/2026 o eSocial recusa 12×36 com tempo parcial.',
    )
  // The ceiling itself is allowed: with code '2', 30 h passes and 30.5 h is blocked; with '3' the
  // limit is 26 h.
  if (teto && horas > teto)
    impede('teto', `Tempo parcial de até ${teto} h semanais com ${horas} h — a partir de 23/11/2026 o eSocial recusa.`)
}

/**
 * Hours go out with two decimals, 42 as "42.00". Null hours give undefined rather than the text
 * "null".
 */
export const grupoDaJornada = ({ qtdHrsSem, tpJornada, tmpParc, horNoturno, dscJorn }: JornadaDaEntrada): ElementoXml =>
  elementoXml('horContratual', [
    elementoXml('qtdHrsSem', qtdHrsSem?.toFixed(2)),
    elementoXml('tpJornada', tpJornada),
    elementoXml('tmpParc', tmpParc || '0'),
    elementoXml('horNoturno', simOuNao(horNoturno)),
    elementoDeTexto('dscJorn', dscJorn, 999),
  ])
