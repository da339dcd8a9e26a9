import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos, instanteDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { tetoDaPessoa } from '../bater/turnoDeQuemBate'
import type { Ponto } from '../tipos'
import { type EscalaDaPessoa, MARGEM_DA_ESCALA_MS, ondeBateu } from './ondeBateu'

/** Corrigir a hora de uma batida de relógio é desconsiderá-la e digitar outra, que é do mesmo posto. */
function noLugarDe(batida: Ponto, desconsideradas: readonly Ponto[]): Ponto | undefined {
  const distancia = (outra: Ponto) => Math.abs(instanteDaBatida(outra) - instanteDaBatida(batida))
  return desconsideradas
    .filter(outra => mesmoTipo(outra.tipo, batida.tipo) && distancia(outra) <= MARGEM_DA_ESCALA_MS)
    .sort((a, b) => distancia(a) - distancia(b))[0]
}

/** Os postos das batidas que não vêm de um aparelho. `todas`: as da pessoa em volta delas, e também elas. */
export function postosDasBatidas(
  semPosto: readonly Ponto[],
  todas: readonly Ponto[],
  escala: EscalaDaPessoa,
): Map<string, string | null> {
  const postos = new Map<string, string | null>()
  const pedidas = new Set(semPosto.map(({ id }) => id))
  const desconsideradas = todas.filter(({ desconsiderada }) => desconsiderada)
  const teto = tetoDaPessoa(escala.lotacoes, instanteDaBatida(semPosto[0]!))
  for (const { marks } of agruparTurnos(todas, teto)) {
    if (!marks.some(({ id }) => pedidas.has(id))) continue
    const dizer = (batida: Ponto, entrada?: Pick<Ponto, 'postoId'>) =>
      ondeBateu(
        { tipo: batida.tipo, ms: instanteDaBatida(batida), noLugarDe: noLugarDe(batida, desconsideradas), entrada },
        escala,
      )
    const [primeira] = marks.filter(({ tipo }) => ehEntrada(tipo))
    // A entrada pode ter sido digitada agora mesmo, e ainda não dizer o posto.
    const entrada =
      primeira && (pedidas.has(primeira.id) || !primeira.postoId ? { postoId: dizer(primeira) } : primeira)
    for (const batida of marks)
      if (pedidas.has(batida.id))
        postos.set(batida.id, batida === primeira ? (entrada?.postoId ?? null) : dizer(batida, entrada))
  }
  return postos
}
