import { SEMPRE, type ValeDesde, type ValorAnterior } from '@nuvem/comum/anteriores'
import type { NoDia } from '@nuvem/comum/colecoes'
import { valorNoCampo } from '@nuvem/comum/consulta'
import { soOQueDiz } from '@nuvem/comum/valores'
import { type Dia, somarDias } from '../calendario/dias'

/** Um registro de que o servidor lembra o que alguns campos já valeram. Quem grava não mexe nisto. */
export interface ComPassado {
  anteriores?: readonly ValorAnterior[]
}

/** O passado só destes campos, para quem não lê os outros: o registro que neles não mudou é sempre o mesmo. */
export function soOPassado({ anteriores }: ComPassado, campos: readonly string[]): ComPassado {
  const seus = anteriores?.filter(({ campo }) => campos.includes(campo))
  return seus?.length ? { anteriores: seus } : {}
}

/** O que o campo vale agora, e o que já valeu. */
export const tudoOQueValeu = <R extends object, C extends keyof R & string>(
  registro: R & ComPassado,
  campo: C,
): R[C][] => [
  ...new Set([
    registro[campo],
    ...(registro.anteriores ?? []).flatMap(anterior => (anterior.campo === campo ? [anterior.valor as R[C]] : [])),
  ]),
]

const SEM_FIM = '9999-12-31'

/** De que dia em diante o campo vale o que vale, agora ou no dia dado; sem um valor de antes, sempre foi assim. */
export function desdeQuandoVale({ anteriores = [] }: ComPassado, campo: string, noDia: Dia = SEM_FIM): ValeDesde {
  const deAntes = anteriores.findLast(anterior => anterior.campo === campo && anterior.ate < noDia)
  return deAntes ? somarDias(deAntes.ate, 1) : SEMPRE
}

type Mapa = Readonly<Record<string, unknown>>

function comValor(registro: Mapa, campo: string, valor: unknown): Mapa {
  const [primeiro = '', ...dentro] = campo.split('.')
  const { [primeiro]: atual, ...outros } = registro
  const novo = dentro.length ? comValor((atual ?? {}) as Mapa, dentro.join('.'), valor) : valor
  return novo === null ? outros : { ...outros, [primeiro]: novo }
}

function comoEra(registro: Mapa & ComPassado, dia: Dia): Mapa {
  const { anteriores = [] } = registro
  const campos = [...new Set(anteriores.flatMap(({ campo, ate }) => (ate >= dia ? campo : [])))]
  const doDia = campos.reduce(
    (ate, campo) => comValor(ate, campo, anteriores.find(a => a.campo === campo && a.ate >= dia)?.valor ?? null),
    registro as Mapa,
  )
  // O valor de hoje vai para o fim da lista: o registro de um dia ainda responde por qualquer outro.
  const deHoje = campos
    .filter(campo => !anteriores.some(a => a.campo === campo && a.ate === SEM_FIM))
    .map((campo): ValorAnterior => ({ campo, ate: SEM_FIM, valor: valorNoCampo({ id: '', dados: registro }, campo) }))
  return { ...doDia, anteriores: [...anteriores, ...deHoje] }
}

const trechosDe = new WeakMap<object, Map<Dia, object>>()

/**
 * O registro com o que valia no dia, nos campos que o servidor lembra. Serve para julgar, nunca para gravar. Entre uma
 * mudança e a seguinte é sempre o mesmo objeto: o que se guardou por ele continua a valer.
 */
export function naData<R extends object>(registro: R & ComPassado, dia: Dia): NoDia<R> {
  const { anteriores } = registro
  if (!anteriores?.length || !dia || anteriores.at(-1)!.ate < dia) return registro
  const fim = anteriores.find(({ ate }) => ate >= dia)!.ate
  const trechos = trechosDe.get(registro) ?? new Map<Dia, object>()
  const doDia = trechos.get(fim) ?? comoEra(registro as Mapa, fim)
  trechosDe.set(registro, trechos.set(fim, doDia))
  return doDia as NoDia<R>
}

type TodosNoDia<L extends readonly object[]> = { [I in keyof L]: NoDia<L[I]> }

/** Cada um como era no dia; se nada neles mudou desde então, a própria lista. De um mês, pergunta-se pelo `diaDeReferencia`. */
export const todosNaData = <L extends readonly object[]>(lista: L, dia: Dia): TodosNoDia<L> =>
  lista.some(registro => naData(registro, dia) !== registro)
    ? (lista.map(registro => naData(registro, dia)) as readonly object[] as TodosNoDia<L>)
    : (lista as TodosNoDia<L>)

/** O último dia em que o registro ainda era assim; nulo se ainda é, ou se nunca foi. */
export const ultimoDiaEmQue = <R extends object>(registro: R & ComPassado, era: (noDia: R) => boolean): Dia | null =>
  era(registro) ? null : (registro.anteriores?.findLast(({ ate }) => era(naData(registro, ate)))?.ate ?? null)

const ANTES_DE_TUDO = '1900-01-01'

/**
 * O primeiro dia em que o campo já não vale o que valia; nulo, se nada mudou. O que se disse tarde, ou se desfez, muda dias que
 * passaram.
 */
export function desdeQuandoMudou<R extends object>(
  era: R & ComPassado,
  agora: R & ComPassado,
  campo: keyof R & string,
): Dia | null {
  const em = (registro: R & ComPassado, dia: Dia) => soOQueDiz(naData(registro, dia)[campo]) ?? null
  const viradas = [era, agora].flatMap(({ anteriores = [] }) => anteriores.map(({ ate }) => somarDias(ate, 1)))
  return [ANTES_DE_TUDO, ...viradas.sort()].find(dia => em(era, dia) !== em(agora, dia)) ?? null
}
