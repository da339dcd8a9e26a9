/*
 * Chooses the name of each punch from its type and, for the break, from a configurable night
 * window. The batch function walks the punches in time order and remembers each person's last
 * break exit, so that a return is named by the moment its break began. Punches without an id or a
 * usable instant get no entry in the result.
 */
import { partesNoFuso } from '@/data/calendario/fuso'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { instanteDaBatida, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { NOMES_PADRAO_DOS_BOTOES, type NomesDosBotoes } from '../aparencia/nomesDosBotoes'
import type { Batida } from '../tipos'

/**
 * Exactly eight hours still pairs; after that the return is named by its own time.
 */
const INTERVALO_MAIS_LONGO_MS = 8 * 60 * MS_POR_MINUTO

/** A noite começa em `noiteDe`; em `noiteAte` já é dia. */
function ehNoite(instante: number, { noiteDe, noiteAte }: Pick<NomesDosBotoes, 'noiteDe' | 'noiteAte'>): boolean {
  const de = minutosDoHorario(noiteDe)
  const ate = minutosDoHorario(noiteAte)
  // If either limit can't be read, every punch counts as day.
  if (de === null || ate === null) return false
  const { minutosDoDia } = partesNoFuso(instante)
  // A window that crosses midnight needs "or": from 18:00 to 05:00 (1080 and 300), 23:00 (1380)
  // passes the first test and 02:00 (120) the second, while 05:00 fails both. Equal limits give an
  // empty window, so no night.
  return de <= ate ? minutosDoDia >= de && minutosDoDia < ate : minutosDoDia >= de || minutosDoDia < ate
}

/** A volta tem o nome da sua saída, ainda que a noite acabe no meio do intervalo. */
export function nomeDaBatida(
  tipo: string,
  instante: number,
  saidaDoIntervalo?: number | null,
  nomes: NomesDosBotoes = NOMES_PADRAO_DOS_BOTOES,
): string {
  const fixo = nomes.modoIntervalo === 'fixo'
  if (mesmoTipo(tipo, 'Saída Almoço'))
    return fixo ? nomes.saidaFixa : ehNoite(instante, nomes) ? nomes.saidaNoite : nomes.saidaDia
  if (mesmoTipo(tipo, 'Retorno Almoço'))
    return fixo ? nomes.voltaFixa : ehNoite(saidaDoIntervalo ?? instante, nomes) ? nomes.voltaNoite : nomes.voltaDia
  if (mesmoTipo(tipo, 'Saída')) return nomes.saida
  return ehEntrada(tipo) ? nomes.entrada : tipo
}

/** O nome de cada batida, pelo id; podem ser de várias pessoas. */
export function nomesDasBatidas(batidas: readonly Batida[], nomes?: NomesDosBotoes): Map<string, string> {
  const saiuEm = new Map<string, number>()
  const porId = new Map<string, string>()
  // The filter makes a new array, so the in-place sort leaves the caller's list alone.
  const emOrdem = batidas
    .filter(batida => batida.id && instanteDaBatida(batida))
    .sort((a, b) => instanteDaBatida(a) - instanteDaBatida(b))
  for (const batida of emOrdem) {
    const { id, funcionarioId, tipo } = batida
    const instante = instanteDaBatida(batida)
    const saida = saiuEm.get(funcionarioId)
    const par = saida !== undefined && instante - saida <= INTERVALO_MAIS_LONGO_MS ? saida : null
    porId.set(id, nomeDaBatida(tipo, instante, par, nomes))
    // A disregarded punch gets its name but neither opens nor ends a break for the ones after it.
    if (batida.desconsiderada) continue
    if (mesmoTipo(tipo, 'Saída Almoço')) saiuEm.set(funcionarioId, instante)
    else if (mesmoTipo(tipo, 'Retorno Almoço')) saiuEm.delete(funcionarioId)
  }
  return porId
}
